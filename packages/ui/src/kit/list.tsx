import { Children, type KeyboardEvent, type ReactNode, useLayoutEffect, useRef } from 'react'
import { keyStep } from './keys.ts'

const STOPS = 'button, a, input'

/**
 * Rows that one walks with the arrows: up and down from row to row, left and right within one. Tab
 * comes to one row alone, the picked or the last one walked to, and goes on behind the list.
 */
export function List({ label, children }: { label?: string; children: ReactNode }) {
  const list = useRef<HTMLUListElement>(null)
  useLayoutEffect(() => {
    if (list.current) keepOneStop(list.current)
  })

  function walk(event: KeyboardEvent<HTMLUListElement>) {
    const target = event.target as HTMLElement
    const rows = [...event.currentTarget.children]
    const row = rows.findIndex((item) => item.contains(target))
    const within = stopsOf(rows[row])
    if (!within.includes(target) || target.matches('input')) return
    const next =
      stopsOf(rows[keyStep(event.key, row, rows.length) ?? -1])[0] ??
      within[keyStep(event.key, within.indexOf(target), within.length, { lying: true }) ?? -1]
    if (!next) return
    event.preventDefault()
    next.focus()
  }

  return (
    <ul
      ref={list}
      className="k-list"
      aria-label={label}
      onKeyDown={walk}
      onFocus={(event) => keepOneStop(event.currentTarget)}
    >
      {Children.map(children, (row) => row && <li>{row}</li>)}
    </ul>
  )
}

/** What Tab could stop at: a menu that hangs in a row has its own way round. */
function stopsOf(row: Element | undefined) {
  if (!row) return []
  const sheet = row.closest('[popover]')
  return [...row.querySelectorAll<HTMLElement>(STOPS)].filter(
    (item) => item.closest('[popover]') === sheet,
  )
}

function keepOneStop(list: HTMLElement) {
  const rows = [...list.children]
    .map((row) => ({ row, stops: stopsOf(row) }))
    .filter(({ stops }) => stops.some((item) => !item.matches(':disabled')))
  const walked = rows.find(({ row }) => row.contains(document.activeElement))
  const picked = rows.find(({ row }) => row.querySelector('[aria-current]'))
  const one = walked ?? picked ?? rows[0]
  for (const { row, stops } of rows) {
    for (const item of stops) item.tabIndex = row === one?.row ? 0 : -1
  }
}
