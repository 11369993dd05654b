import type { ReactNode } from 'react'

/** Work that branches off and comes back, with what it holds when opened. */
export function Fork(props: {
  title: string
  state: 'working' | 'done' | 'stopped' | 'failed'
  /** Quiet facts at its end. */
  facts?: string[]
  children?: ReactNode
}) {
  return (
    <details className="k-fork">
      <summary>{props.title}</summary>
      {props.children}
    </details>
  )
}
