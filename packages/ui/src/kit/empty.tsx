import type { ReactNode } from 'react'

/** Nothing yet: one line, and at most one way forward. */
export function Empty(props: { title: string; line?: string; children?: ReactNode }) {
  const { title, line, children } = props
  return (
    <div className="k-empty">
      <p className="k-empty-title">{title}</p>
      {line && <p>{line}</p>}
      {children}
    </div>
  )
}
