import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { buildLine, bundleScreen } from '#packages/engine'
import type { ScreenResult } from '../types/check.ts'
import { errorsOf } from './lines-of.ts'

/** As the bundler tells it. */
interface BuildError {
  text: string
  location?: { file: string; line: number } | null
}

/** Bundles an extension’s screen as the window does; undefined when it has none. */
export async function screenOf(folder: string, id: string): Promise<ScreenResult | undefined> {
  if (!existsSync(join(folder, 'ui/index.tsx'))) return undefined
  try {
    const module = await bundleScreen(folder, id, { loose: true })
    return { ok: true, exports: exportsOf(module) }
  } catch (error) {
    const { errors = [] } = error as { errors?: BuildError[] }
    const lines = errors.length > 0 ? errors.map(errorLine) : [buildLine(error)]
    return errorsOf(lines)
  }
}

/** The pieces of a window that a screen exports, in words. */
export function piecesLine(exports: string[]): string {
  const pieces = ['Shelf', 'Side']
    .filter((name) => exports.includes(name))
    .map((name) => `a ${name}`)
  if (!exports.includes('default')) {
    return [...pieces, 'no default, so the middle of its window is empty'].join(', ')
  }
  return pieces.length > 0 ? ['the default', ...pieces].join(', ') : 'the default only'
}

/** A bundled module ends with this list; only notices of what it brings may follow. */
const EXPORTS = /^export\s*\{([^}]*)\}/

function exportsOf(module: string) {
  const start = Math.max(module.lastIndexOf('export{'), module.lastIndexOf('export {'))
  const list = EXPORTS.exec(module.slice(Math.max(0, start)))?.[1] ?? ''
  return list.split(',').flatMap(
    (item) =>
      item
        .trim()
        .split(/\s+as\s+/)
        .at(-1) || [],
  )
}

function errorLine({ text, location }: BuildError) {
  return location ? `${location.file}:${location.line}: ${text}` : text
}
