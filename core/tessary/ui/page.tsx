import type { ReactNode } from 'react'

/** A page of the screen. */
export function Page({ kind, children }: { kind?: 'start' | 'water'; children: ReactNode }) {
  if (kind === 'water') return <div className="tessary-home">{children}</div>
  return <div className={`tessary-page${kind ? ` tessary-${kind}` : ''}`}>{children}</div>
}
