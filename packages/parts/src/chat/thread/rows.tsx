import { useState } from 'react'
import type { CardRow } from '#packages/contracts'
import { Btn, when } from '#packages/ui'
import { PlaceLink } from './place-link.tsx'

const FIRST = 5

/** What was read or changed, a line each: who, what, when, as far as a row tells it. */
export function Rows({ rows }: { rows: readonly CardRow[] }) {
  const [all, setAll] = useState(false)
  const visible = all ? rows : rows.slice(0, FIRST)
  const more = rows.length - visible.length
  if (rows.length === 0) return
  return (
    <ul className="c-rows">
      {visible.map((row) => (
        <li key={row.id}>
          <PlaceLink to={wordsIn(row.open)}>
            {wordsIn(row.who) && <b>{wordsIn(row.who)}</b>}
            {wordsIn(row.title) ?? wordsIn(row.name) ?? wordsIn(row.line) ?? row.id}
          </PlaceLink>
          {typeof row.at === 'number' && <small>{when(row.at)}</small>}
        </li>
      ))}
      {more > 0 && (
        <li>
          <Btn kind="quiet sm" onClick={() => setAll(true)}>
            {more} more
          </Btn>
        </li>
      )}
    </ul>
  )
}

function wordsIn(value: unknown): string | undefined {
  return typeof value === 'string' && value ? value : undefined
}
