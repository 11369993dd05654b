import type { ReactNode } from 'react'

/** A state in a small round label: on or done, waiting, failed, quiet, the ink. */
export function Pill(props: {
  tone?: 'ok' | 'warn' | 'bad' | 'dim' | 'info'
  children: ReactNode
}) {
  return <span className={`k-pill ${props.tone ?? 'dim'}`}>{props.children}</span>
}
