import { useState } from 'react'
import { problemOf } from '#packages/contracts'
import { isReturn } from './keys.ts'
import { List } from './list.tsx'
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
  const { rows, on, onPick, add, onAdd } = props
  return (
    <>
      {rows.length > 0 && (
        <List>
          {rows.map(({ id, title, line, count }) => (
            <Row
              key={id}
              title={title}
              line={line}
              count={count}
              on={id === on}
              onClick={() => onPick(id)}
            />
          ))}
        </List>
      )}
      {add && onAdd && <AddRow add={add} onAdd={onAdd} />}
    </>
  )
}

function AddRow(props: {
  add: string
  onAdd(words: string): Promise<string | undefined> | string | undefined
}) {
  const [words, setWords] = useState('')
  const [busy, setBusy] = useState(false)
  const [wrong, setWrong] = useState<string>()

  async function addWords() {
    if (busy || !words.trim()) return
    setBusy(true)
    try {
      const line = await props.onAdd(words.trim())
      setWrong(line)
      if (!line) setWords('')
    } catch (error) {
      setWrong(problemOf(error).line)
    } finally {
      setBusy(false)
    }
  }

  return (
    <div className="k-add">
      <input
        aria-label={props.add}
        placeholder={props.add}
        value={words}
        onChange={(event) => setWords(event.target.value)}
        onKeyDown={(event) => isReturn(event) && void addWords()}
      />
      {words.trim() && (
        <button
          type="button"
          className="k-btn go sm"
          disabled={busy}
          onClick={() => void addWords()}
        >
          Add
        </button>
      )}
      {wrong && (
        <p className="k-wrong" role="alert">
          {wrong}
        </p>
      )}
    </div>
  )
}
