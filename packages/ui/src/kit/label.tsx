import type { ReactNode } from 'react'

/** A section’s small label, with a quiet count at its end. */
export function Label({ aside, children }: { aside?: ReactNode; children: ReactNode }) {
  return (
    <h2 className="k-label">
      {children} {aside}
    </h2>
  )
}
