import { notHereYet } from './not-here-yet.ts'
import type { FileDiff, FileTexts, ToolUse } from './types.ts'

/** The tools of coding helpers that change files. */
export const CHANGES: ReadonlySet<string> = new Set(['Write', 'Edit', 'MultiEdit', 'apply_patch'])

/** The texts of the files that a tool is about to change. */
export function snapshot(_tool: string, _input: unknown, _folder: string): FileTexts {
  return notHereYet('snapshot')
}

export function changesOf(_use: ToolUse): FileDiff[] {
  return notHereYet('changesOf')
}
