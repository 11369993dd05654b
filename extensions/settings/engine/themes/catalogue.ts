import { join } from 'node:path'
import { TESSARY_THEME, type Theme } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { onAThread } from '#packages/os'
import type { CatalogueTheme } from '../types.ts'

const { id, name, look, colours } = TESSARY_THEME
const OWN: CatalogueTheme = { id, name, look, colours }

const read = perEngine(() => ({ themes: undefined as Promise<CatalogueTheme[]> | undefined }))

/** The Tessary’s own first, then the editors’; read once for each engine. */
export async function catalogue(): Promise<CatalogueTheme[]> {
  const once = read()
  once.themes ??= onAThread<CatalogueTheme[]>(join(import.meta.dirname, 'catalogue-thread.ts'))
  try {
    return [OWN, ...(await once.themes)]
  } catch (error) {
    once.themes = undefined
    throw error
  }
}

/** What a theme was copied from; undefined for a phone’s copy of something that isn’t here. */
export function sourceOf({ from }: Pick<Theme, 'from'>, all: readonly CatalogueTheme[]) {
  const id = from === 'tessary' ? OWN.id : from.shiki
  return all.find((theme) => theme.id === id)
}
