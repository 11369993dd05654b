import type { ReactNode } from 'react'
import { MARKS, Mark } from '#packages/ui'

/** One quiet line that opens to more. */
export function More({ label, children }: { label: string; children: ReactNode }) {
  return (
    <details className="c-more">
      <summary>
        {label}
        <Mark mark={MARKS.RIGHT} size={10} />
      </summary>
      {children}
    </details>
  )
}
