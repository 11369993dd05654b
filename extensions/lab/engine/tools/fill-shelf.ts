import { whenOf } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { isBuiltIn, isProgramId, toolById } from '../../catalogue/tools.ts'
import { shelfChanged } from '../shelf/shelf-changed.ts'
import { readShelf, writeShelf } from '../shelf/shelf-file.ts'
import { lab } from '../state/lab.ts'
import type { Inventory } from '../types/catalogue.ts'

/** Tools that an install adds as it ends. */
const installing = perEngine(() => new Set<string>())

/** While a tool installs, the inventory doesn’t add it to Tools by itself. */
export function holdFromFill(id: string, on: boolean) {
  if (on) installing().add(id)
  else installing().delete(id)
}

/** Adds what was found to Tools, but nothing that the person took off; gives the new ones’ ids. */
export function fillShelf({ tools }: Inventory): string[] {
  const { root, now } = lab()
  const shelf = readShelf(root)
  const others = new Set([...shelf.tools.map(({ id }) => id), ...shelf.off, ...installing()])
  const ids = tools
    .filter((tool) => tool.found && !others.has(tool.id))
    .map(({ id }) => id)
    .filter((id) => !isBuiltIn(id) && !isProgramId(id))
  if (ids.length === 0) return []

  const day = whenOf(now(), { day: true })
  const n = ids.filter((id) => toolById(id)?.kind !== 'canvas').length
  const added = ids.map((id) => ({ id, added: day, by: 'found' as const }))
  writeShelf(root, {
    ...shelf,
    tools: [...shelf.tools, ...added],
    ...(n > 0 && !shelf.found ? { found: { n, at: day } } : {}),
  })
  shelfChanged()
  return ids
}

/** What the person is told of the tools that were added by themselves. */
export function foundNote(): string | undefined {
  const { found: note } = readShelf(lab().root)
  if (!note || note.seen) return undefined
  return `${note.n} found on this computer, added · Take any off in Add a tool`
}

/** Whether there was one to be seen. */
export function noteSeen(): boolean {
  const { root, now } = lab()
  const { found: note, ...shelf } = readShelf(root)
  if (!note || note.seen) return false
  writeShelf(root, { ...shelf, found: { ...note, seen: whenOf(now(), { day: true }) } })
  shelfChanged()
  return true
}
