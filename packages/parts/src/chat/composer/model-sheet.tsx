import { type KeyboardEvent, useState } from 'react'
import { upperFirst } from '#packages/contracts'
import type { PillRow } from '#packages/models'
import { Btn, isReturn, keyStep, Logo, MARKS, Mark, Search, Seg, useReach } from '#packages/ui'
import type { Picked } from './draft.ts'
import { groupsOf, lineOf, type ModelGroup, type ModelList, pickOf } from './model-choice.ts'

/** All models that could answer, and the effort of the one that does. */
export function ModelSheet(props: {
  list: ModelList
  by: Picked
  onPick(picked: Picked): void
  onDone(): void
}) {
  const { list, by, onPick, onDone } = props
  const { go } = useReach()
  const [find, setFind] = useState('')
  const groups = groupsOf(list, find)
  const efforts = list.models.find(({ id }) => id === by.model)?.efforts ?? []

  function pick(row: PillRow) {
    onPick(pickOf(row, list))
    onDone()
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys of the field and of the menu
    <div className="c-write-models" onKeyDown={walkMenu}>
      <Search value={find} onChange={setFind} placeholder="Find a model" />
      <div role="menu" aria-label="Models">
        {groups.map((group) => (
          <Group key={`${group.id} ${group.fold}`} group={group} by={by} onPick={pick} />
        ))}
      </div>
      {groups.length === 0 && <p>No model by that name.</p>}
      {!by.model && (
        <Btn
          kind="go sm"
          onClick={() => {
            onDone()
            go('#/settings/accounts/add/models')
          }}
        >
          Connect a model
        </Btn>
      )}
      {efforts.length > 0 && (
        <footer>
          <span>Effort</span>
          <Seg
            label="Effort"
            value={by.effort ?? ''}
            options={efforts.map((effort) => ({ value: effort, label: upperFirst(effort) }))}
            onChange={(effort) => onPick({ model: by.model, effort })}
          />
        </footer>
      )}
    </div>
  )
}

function Group(props: { group: ModelGroup; by: Picked; onPick(row: PillRow): void }) {
  const { group, by, onPick } = props
  const { label, logo, rows, fold } = group
  const [open, setOpen] = useState(!fold || rows.some(({ id }) => id === by.model))

  function press({ currentTarget }: { currentTarget: HTMLElement }) {
    setOpen(!open)
    // What it holds may come below the sheet’s end.
    if (!open) requestAnimationFrame(() => currentTarget.scrollIntoView())
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can’t stand in a menu
    <div role="group" aria-label={label}>
      {fold ? (
        <button
          type="button"
          role="menuitem"
          tabIndex={-1}
          className="c-write-group"
          aria-expanded={open}
          onClick={press}
        >
          {logo && <Logo id={logo} size={14} />}
          <span>{label}</span>
          <small>{rows.length}</small>
          <Mark mark={open ? MARKS.DOWN : MARKS.RIGHT} size={10} />
        </button>
      ) : (
        <p className="c-write-group">{label}</p>
      )}
      {open &&
        rows.map((row) => (
          <ModelRow key={row.id} row={row} on={row.id === by.model} onPick={onPick} />
        ))}
    </div>
  )
}

function ModelRow(props: { row: PillRow; on: boolean; onPick(row: PillRow): void }) {
  const { row, on, onPick } = props
  const { name, maker, logo, price, off } = row
  const line = off ?? lineOf(row)
  return (
    <button
      type="button"
      role="menuitemradio"
      aria-checked={on}
      aria-disabled={off ? true : undefined}
      tabIndex={-1}
      className="c-write-row"
      title={maker.name}
      onClick={() => !off && onPick(row)}
    >
      <Logo id={logo} />
      <span>
        {name}
        {row.default && <small> · usual</small>}
      </span>
      {on && <Mark mark={MARKS.CHECK} size={14} />}
      {line && <small>{line}</small>}
      {price && <small>{price}</small>}
    </button>
  )
}

/** Arrows walk from the field through the rows and round; Return in the field takes the first. */
function walkMenu(event: KeyboardEvent<HTMLElement>) {
  const target = event.target as HTMLElement
  if (target.matches('[type="radio"]')) return
  const stops = [...event.currentTarget.querySelectorAll<HTMLElement>('[role^="menuitem"]')]
  const at = stops.indexOf(target)
  if (at === -1 && isReturn(event)) stops.find((stop) => !stop.ariaDisabled)?.click()
  else {
    const isField = at === -1 && (event.key === 'Home' || event.key === 'End')
    const next = isField ? undefined : keyStep(event.key, at, stops.length, { round: true })
    if (next === undefined) return
    stops[next]?.focus()
  }
  event.preventDefault()
}
