import { Row } from './row.tsx'

/** The Shelf’s rows, with a field at their foot that adds one. */
export function ShelfList(props: {
  rows: { id: string; title: string; line?: string; count?: number }[]
  /** The id of the row picked. */
  on?: string
  onPick(id: string): void
  /** The field’s words while it is empty. */
  add?: string
  /** A line that it gives back is shown as failed. */
  onAdd?(words: string): Promise<string | undefined> | string | undefined
}) {
  const { rows, on, onPick } = props
  return (
    <ul className="k-list">
      {rows.map(({ id, title }) => (
        <li key={id}>
          <Row title={title} on={id === on} onClick={() => onPick(id)} />
        </li>
      ))}
    </ul>
  )
}
