import type { ReactNode } from 'react'

/** Loading or working, beside the words of what it is doing. */
export function Pulse({ children }: { children?: ReactNode }) {
  return <span className="k-pulse">{children}</span>
}
