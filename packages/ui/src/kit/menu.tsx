import type { ReactNode } from 'react'

export interface MenuItem {
  label: string
  /** A second line. */
  line?: string
  mark?: string
  /** It is the one picked. */
  on?: boolean
  /** It takes something away. */
  bad?: true
  /** Why it can’t be pressed now. */
  off?: string
  onClick(): void
}

/** A press that opens a list of others. */
export function Menu(props: {
  /** What its press is called. */
  label: string
  items: MenuItem[]
  /** What its press shows, in place of the label. */
  children?: ReactNode
}) {
  return (
    <button type="button" className="k-menu" aria-label={props.label}>
      {props.children ?? props.label}
    </button>
  )
}
