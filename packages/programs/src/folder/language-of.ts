import { PROGRAM } from '#packages/workflow'

/** What a working file is written in, as a screen labels it. */
export function languageOf(path: string): 'JS' | 'Python' | 'Node' {
  if (path === PROGRAM) return 'JS'
  return path.endsWith('.py') ? 'Python' : 'Node'
}
