import { pageName } from '../mine/pages-of.ts'
import type { MineRow } from '../types/mine.ts'
import type { Piece } from '../types/seen.ts'

/** Stands for the home of an extension that has no name yet. */
export const UNNAMED = 'Its screen'

const FUNCTION = /^functions\/([^/]+)\.(?:ts|js|mjs)$/
const PAGE = /^ui\/([^/]+)\.tsx$/
const NAME = /\bname:\s*(?:'([^'\n]+)'|"([^"\n]+)"|`([^`\n]+)`)/

/** What a path of an extension’s folder stands for; `content` is what was written there. */
export function pieceOf(
  path: string,
  extension: Pick<MineRow, 'id' | 'name'>,
  content = '',
): Piece {
  const file = path.replace(/^\.\//, '')
  if (file === 'extension.ts') return { kind: 'extension', name: extension.name }

  const base = FUNCTION.exec(file)?.[1]
  if (base) {
    const [, single, double, back] = NAME.exec(content) ?? []
    return { kind: 'function', name: single ?? double ?? back ?? `${extension.id}.${base}` }
  }

  const page = PAGE.exec(file)?.[1]
  if (page === 'index') return { kind: 'page', name: extension.name || UNNAMED }
  if (page) return { kind: 'page', name: pageName(page) }
  return { kind: 'file', name: file }
}
