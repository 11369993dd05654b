import { isTheme, type Theme } from '#packages/contracts'
import { changed, settings } from '../bound.ts'

const THEMES = 'themes'

/** The themes that the person made, in the order shown. */
export function stored(): Theme[] {
  return storedValues().filter(isStored)
}

/** Reads the list, changes and writes it in one go, and tells the window. */
export function change(work: (themes: Theme[]) => Theme[]) {
  // A theme that somebody edited into something else isn’t shown, nor lost.
  const others = storedValues().filter((value) => !isStored(value))
  settings().kept.set(THEMES, [...work(stored()), ...others])
  changed('themes')
}

function storedValues(): unknown[] {
  const list = settings().kept.get<unknown>(THEMES, [])
  return Array.isArray(list) ? list : []
}

function isStored(value: unknown): value is Theme {
  if (!isTheme(value)) return false
  const { id, name } = value as Partial<Theme>
  return typeof id === 'string' && typeof name === 'string'
}
