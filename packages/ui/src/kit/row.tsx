import type { ReactNode } from 'react'

/** A row of the Shelf. */
export function Row(props: {
  title: string
  /** A second line. */
  line?: string
  count?: number
  /** It is the one picked. */
  on?: boolean
  onClick?(): void
  /** Stands before the title, such as a mark. */
  mark?: ReactNode
  /** Stands at its end, such as a menu. */
  aside?: ReactNode
}) {
  const { title, on, onClick } = props
  return (
    <button type="button" className="k-row" aria-current={on} onClick={onClick}>
      {title}
    </button>
  )
}
