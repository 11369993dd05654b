import type { KeyboardEvent } from 'react'
import { isReturn, keyStep } from './keys.ts'

/**
 * The keys of a menu, for `onKeyDown` of what holds it and the field that narrows it. Arrows walk
 * round from the field on, a letter leads to the next row that begins with it, and Return in the
 * field takes the first row that can be pressed.
 */
export function walkMenu(event: KeyboardEvent<HTMLElement>) {
  const rows = [...event.currentTarget.querySelectorAll<HTMLElement>('[role^="menuitem"]')]
  const target = event.target as HTMLElement
  const at = rows.indexOf(target)
  if (at === -1 && !target.matches('[type="search"]')) return
  if (at === -1 && isReturn(event)) {
    event.preventDefault()
    rows.find((row) => row.ariaDisabled !== 'true')?.click()
    return
  }
  // In the field, Home, End and letters are its own.
  const inField = at === -1 && !event.key.startsWith('Arrow')
  const next = keyStep(event.key, at, rows.length, { round: true }) ?? rowFrom(event.key, at, rows)
  if (inField || next === undefined) return
  event.preventDefault()
  rows[next]?.focus()
}

/** The next row that begins with a letter. */
function rowFrom(letter: string, at: number, rows: HTMLElement[]): number | undefined {
  if (letter.length !== 1 || letter === ' ') return undefined
  const order = rows.map((_, step) => (at + 1 + step) % rows.length)
  return order.find((row) => rows[row]?.textContent.toLowerCase().startsWith(letter.toLowerCase()))
}
