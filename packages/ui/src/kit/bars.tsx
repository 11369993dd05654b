import type { ReactNode } from 'react'

/** Amounts under each other: the words of each, a quiet bar, and its number. */
export function Bars(props: {
  label: string
  bars: {
    id: string
    title: string
    mark?: ReactNode
    /** From 0 to 1, of the longest or of the whole. */
    part: number
    note: string
  }[]
}) {
  return (
    <ul className="k-bars" aria-label={props.label}>
      {props.bars.map(({ id, title, mark, part, note }) => (
        <li key={id}>
          <span className="k-bars-title" title={title}>
            {mark}
            <span>{title}</span>
          </span>
          <i style={{ width: `${Math.min(1, Math.max(0, part)) * 100}%` }} />
          <span className="k-bars-note">{note}</span>
        </li>
      ))}
    </ul>
  )
}
