import { type RefObject, useEffect, useRef } from 'react'
import { hasLostFocus } from '#packages/ui'
import { lastRow } from '../last-list.ts'
import type { ShownRow } from './shown-row.ts'

/**
 * Gives a focus that went with what was pressed to the row where the person was: after a message,
 * its own or the one that took its place; after something was done with those picked, the first.
 */
export function useRowFocus(
  box: RefObject<HTMLElement | null>,
  rows: readonly ShownRow[],
  picked: readonly ShownRow[],
) {
  const focus = (at: number) => {
    if (!hasLostFocus()) return
    const links = box.current?.querySelectorAll<HTMLElement>('.inbox-row-open')
    links?.[Math.min(at, links.length - 1)]?.focus()
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, for whoever comes back
  useEffect(() => {
    const last = lastRow()
    if (!last) return
    const at = rows.findIndex(({ id }) => id === last.id)
    focus(at === -1 ? last.at : at)
  }, [])

  const firstPicked = useRef(-1)
  // biome-ignore lint/correctness/useExhaustiveDependencies: only what is picked changes it
  useEffect(() => {
    const [first] = picked
    if (!first && firstPicked.current !== -1) focus(firstPicked.current)
    firstPicked.current = first ? rows.indexOf(first) : -1
  }, [picked])
}
