import type { ReactNode } from 'react'

/** The column that a thread stands in. */
export function Col({ children }: { children: ReactNode }) {
  return <div className="c-col">{children}</div>
}
