import type { MouseEvent, ReactNode } from 'react'
import { useReach } from '../api/reach.ts'

/** Leads to a place in the window ("#/design/1"); without one it is only what it holds. */
export function PlaceLink(props: { to?: string; className?: string; children: ReactNode }) {
  const { to, className, children } = props
  const { go } = useReach()
  if (!to?.startsWith('#/')) return <span className={className}>{children}</span>

  function lead(event: MouseEvent) {
    if (event.metaKey || event.ctrlKey || event.shiftKey) return
    event.preventDefault()
    if (to) go(to)
  }
  return (
    <a className={className} href={to} onClick={lead}>
      {children}
    </a>
  )
}
