import type { ReactNode } from 'react'

/** A section’s small label, with a quiet count at its end. */
export function Label({ aside, children }: { aside?: ReactNode; children: ReactNode }) {
  return (
    <div className="k-label">
      <h2>{children}</h2>
      {aside !== undefined && <span>{aside}</span>}
    </div>
  )
}
