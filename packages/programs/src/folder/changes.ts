import { fileTexts, PROGRAM, type WorkingFiles } from '#packages/workflow'
import type { FileChange } from '../types.ts'
import { lineDiff } from './line-diff.ts'

/** What differs between two states of the working files: `program.js` first, then by path. */
export function changesOf(before: WorkingFiles, after: WorkingFiles): FileChange[] {
  const others = new Set([...Object.keys(before), ...Object.keys(after)])
  others.delete(PROGRAM)
  const texts = { before: fileTexts(before), after: fileTexts(after) }
  return [PROGRAM, ...[...others].sort()]
    .filter((path) => before[path] !== after[path])
    .map((path) => ({
      path,
      ...lineDiff(texts.before[path] ?? '', texts.after[path] ?? ''),
      ...(before[path] === undefined && { made: true }),
      ...(after[path] === undefined && { gone: true }),
    }))
}

/** “Wrote scripts/fetch.py, changed program.js +14 −2”. */
export function changeLine(changes: readonly FileChange[]): string {
  if (changes.length === 0) return 'Nothing changed'
  const words = changes
    .map(({ path, made, gone }) => `${made ? 'wrote' : gone ? 'took out' : 'changed'} ${path}`)
    .join(', ')
  const added = changes.reduce((sum, change) => sum + change.added, 0)
  const removed = changes.reduce((sum, change) => sum + change.removed, 0)
  const lines = [...(added ? [`+${added}`] : []), ...(removed ? [`−${removed}`] : [])]
  return `${words.charAt(0).toUpperCase()}${words.slice(1)} ${lines.join(' ') || '±0'}`
}
