import { useCallback, useMemo } from 'react'
import { Btn, Failed, List, usePress } from '#packages/ui'
import { layAside } from '../press.ts'
import { PickedBar } from './picked-bar.tsx'
import { RowLine } from './row-line.tsx'
import type { ShownRow } from './shown-row.ts'
import { usePicked } from './use-picked.ts'

/** A list of conversations. Those that the person picks are laid aside or folded together. */
export function Rows(props: {
  label: string
  rows: readonly ShownRow[]
  query?: string
  /** How many more there are; true when nobody counted them. */
  left?: number | boolean
  more(): void
}) {
  const { label, rows, query, left, more } = props
  const { picked, pick, all, none } = usePicked(rows)
  const { press, problem } = usePress()
  const pickedIds = useMemo(() => new Set(picked.map(({ id }) => id)), [picked])
  // biome-ignore lint/correctness/useExhaustiveDependencies: press does the same each time
  const done = useCallback((row: ShownRow) => press(() => layAside([row], 'done')), [])
  return (
    <div className={picked.length > 0 ? 'inbox-rows picking' : 'inbox-rows'}>
      {picked.length > 0 && <PickedBar picked={picked} of={rows.length} all={all} none={none} />}
      <Failed problem={problem} />
      <List label={label}>
        {rows.map((row) => (
          <RowLine
            key={row.id}
            row={row}
            query={query}
            picked={pickedIds.has(row.id)}
            onPick={pick}
            onDone={row.state === 'new' ? done : undefined}
          />
        ))}
      </List>
      {left ? (
        <Btn kind="quiet sm" onClick={more}>
          {left === true ? 'Show more' : `${left} more`}
        </Btn>
      ) : null}
    </div>
  )
}
