import type { ReactNode } from 'react'
import { MARKS } from '../shell/mark.ts'
import { Mark } from './mark.tsx'

/** Work that branches off and comes back, with what it holds when opened. */
export function Fork(props: {
  title: string
  state: 'working' | 'done' | 'stopped' | 'failed'
  /** Quiet facts at its end. */
  facts?: string[]
  children?: ReactNode
}) {
  const { title, state, facts = [], children } = props
  const head = (
    <>
      <span className="k-fork-title">
        {title}
        {children && <Mark mark={MARKS.RIGHT} size={10} />}
      </span>
      <span className="k-fork-facts">
        <span className="k-fork-state">{state}</span>
        {facts.map((fact) => ` · ${fact}`)}
      </span>
    </>
  )
  if (!children) return <div className={`k-fork ${state}`}>{head}</div>
  return (
    <details className={`k-fork ${state}`}>
      <summary>{head}</summary>
      <div className="k-fork-steps">{children}</div>
    </details>
  )
}
