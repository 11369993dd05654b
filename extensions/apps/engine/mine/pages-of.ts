import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { upperFirst } from '#packages/contracts'
import type { MinePage } from '../types/mine.ts'

const HOME = 'index.tsx'

/** The pages of an extension’s screen; its home, which has the extension’s name, comes first. */
export function pagesOf(folder: string, name: string): MinePage[] {
  const files = tsxIn(join(folder, 'ui'))
  const home = files.includes(HOME) ? [{ file: `ui/${HOME}`, name }] : []
  const others = files
    .filter((file) => file !== HOME)
    .sort((a, b) => a.localeCompare(b))
    .map((file) => ({ file: `ui/${file}`, name: pageName(file.slice(0, -'.tsx'.length)) }))
  return [...home, ...others]
}

/** The name of a page that isn’t the home, from its file’s. */
export function pageName(base: string): string {
  return upperFirst(base.replace(/[-_]+/g, ' '))
}

function tsxIn(ui: string) {
  try {
    const names = readdirSync(ui)
    return names.filter((name) => name.endsWith('.tsx') && !name.endsWith('.test.tsx'))
  } catch {
    return []
  }
}
