import { present } from '#packages/contracts'
import { changeDiffs } from '#packages/diffs'
import {
  type Fields,
  fieldsOf,
  inside,
  kept,
  numberOf,
  targetOf,
  textOf,
  toolOf,
} from '#packages/helpers'
import type { StepItem } from '../types.ts'

/** What a tool of Codex’s did, from the item of its session that tells of the end. */
export function didStep(item: Fields, at: number, folder: string): StepItem | undefined {
  const exit = numberOf(item.exit_code)
  const hasFailed = Boolean(exit) || item.status === 'failed' || item.status === 'declined'
  const id = textOf(item.id) ?? `done-${at}`
  const step = { kind: 'step', id, at, state: hasFailed ? 'failed' : 'done' } as const
  if (item.type === 'CommandExecution') {
    const input = { command: item.command }
    return present({
      ...step,
      tool: toolOf('shell', input),
      target: targetOf('shell', input, folder),
      output: kept(textOf(item.aggregated_output) ?? '') || undefined,
      exit: exit || undefined,
    })
  }
  if (item.type !== 'FileChange') return undefined
  const input = { files: Object.keys(fieldsOf(item.changes)) }
  const diff = changeDiffs(hasFailed ? undefined : item.changes)
  return present({
    ...step,
    tool: toolOf('apply_patch'),
    target: targetOf('apply_patch', input, folder),
    diff:
      diff.length > 0 ? diff.map((one) => ({ ...one, path: inside(one.path, folder) })) : undefined,
  })
}
