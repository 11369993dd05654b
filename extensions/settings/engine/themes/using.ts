import { badInput, isRecord, TESSARY_THEME, type Theme } from '#packages/contracts'
import { changed, settings } from '../bound.ts'
import { cleanName, cut, freeId, freeName } from './names.ts'
import { readCopy } from './read-copy.ts'
import { change, stored } from './stored.ts'

/** This computer’s own pick: an id. */
const PICK_KEY = 'themes.pick'
/** The theme that all devices share, and when it was picked. */
const SHARED_KEY = 'themes.shared'
/** The earlier form of it: an id. */
const THEME_KEY = 'theme'
/** The themes that came from a phone. */
const CAME_KEY = 'themes.came'

/** Letters of a phone’s name. */
const LONGEST_PHONE = 64

/** The person’s themes as listed, the Tessary’s own last. */
export function mine(): Theme[] {
  return [...stored(), TESSARY_THEME]
}

/** One of the listed, by an id from outside. */
export function listed(id: unknown): Theme {
  const theme = mine().find((theme) => theme.id === id)
  if (!theme)
    throw badInput(`There is no theme ${typeof id === 'string' ? id : 'like that'} of yours.`)
  return theme
}

/** This computer’s own pick, while that theme is there. */
export function pickOf(): string | undefined {
  const pick = settings().kept.get<unknown>(PICK_KEY, undefined)
  return mine().find(({ id }) => id === pick)?.id
}

/** Makes it this computer’s own pick. */
export function useTheme(id: string): void {
  settings().kept.set(PICK_KEY, listed(id).id)
  changed('themes')
}

/** Drops the pick, for the theme that all devices share. */
export function useSame(): void {
  settings().kept.del(PICK_KEY)
  changed('themes')
}

/** The shared theme, and when it was picked. */
export function sharedOf(): { id: string; at: number } {
  const { kept } = settings()
  const shared = kept.get<unknown>(SHARED_KEY, undefined)
  const earlier = { id: kept.get<unknown>(THEME_KEY, undefined) }
  const { id, at } = (shared === undefined ? earlier : shared) as { id?: unknown; at?: unknown }
  const theme = mine().find((theme) => theme.id === id)
  if (!theme) return { id: TESSARY_THEME.id, at: 0 }
  return { id: theme.id, at: typeof at === 'number' ? at : 0 }
}

/** Makes it the theme that all devices share. */
export function share(id: string, at = settings().e.store.now()) {
  settings().kept.set(SHARED_KEY, { id, at })
  changed('themes')
}

/** A phone’s pick; answers whether it was taken, which one older than the held one isn’t. */
export function sharedFrom(id: unknown, at: unknown): boolean {
  const theme = listed(id)
  const now = settings().e.store.now()
  const picked = typeof at === 'number' && Number.isFinite(at) && at > 0 ? Math.min(at, now) : now
  if (picked < sharedOf().at) return false
  share(theme.id, picked)
  return true
}

/** Takes in the copies that a phone held before it joined; answers their new ids. */
export function handed(from: unknown, copies: unknown, using: unknown): string[] {
  const taken: Theme[] = []
  let used: string | undefined
  for (const value of Array.isArray(copies) ? copies : []) {
    const copy = readCopy(value)
    if (!copy) continue
    const all = [...taken, ...stored()]
    const name = freeName(all, copy.name)
    const id = freeId(all, name)
    if (copy.id === using) used = id
    taken.push({ ...copy, id, name })
  }
  if (taken.length === 0) return []

  const { kept } = settings()
  const ids = taken.map(({ id }) => id)
  change((themes) => [...taken, ...themes])
  kept.set(CAME_KEY, { from: cut(cleanName(from), LONGEST_PHONE) || 'your phone', ids })
  if (used) {
    kept.del(THEME_KEY)
    share(used)
  }
  return ids
}

/** The themes that came from a phone, while one of them is there. */
export function cameOf(): { from: string; ids: string[] } | undefined {
  const came = settings().kept.get<unknown>(CAME_KEY, undefined)
  if (!isRecord(came) || typeof came.from !== 'string' || !Array.isArray(came.ids)) return undefined
  const there = new Set(mine().map(({ id }) => id))
  const ids = came.ids.filter((id) => there.has(id))
  return ids.length > 0 ? { from: came.from, ids } : undefined
}
