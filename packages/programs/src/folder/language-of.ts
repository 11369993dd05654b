import { ASSETS, PROGRAM } from '#packages/workflow'

/** What a working file is written in, as a screen labels it. */
export function languageOf(path: string): 'JS' | 'Python' | 'Node' | 'Asset' {
  if (path === PROGRAM) return 'JS'
  if (path.endsWith('.py')) return 'Python'
  return path.startsWith(`${ASSETS}/`) ? 'Asset' : 'Node'
}
