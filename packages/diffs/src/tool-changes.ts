import { resolve } from 'node:path'
import { isRecord } from '#packages/contracts'
import { fileDiff } from './file-diff.ts'
import { patchDiffs } from './patch-diffs.ts'
import { readText } from './text-file.ts'
import type { FileDiff, FileTexts, ToolUse } from './types.ts'

/** The tools of coding helpers that change files. */
export const CHANGES: ReadonlySet<string> = new Set(['Write', 'Edit', 'MultiEdit', 'apply_patch'])

/** The texts of the files that a tool is about to change. */
export function snapshot(tool: string, input: unknown, folder: string): FileTexts {
  if (!CHANGES.has(tool) || !isRecord(input)) return {}
  const paths = tool === 'apply_patch' ? textsIn(input.files) : textsIn([input.file_path])
  return Object.fromEntries(
    paths.flatMap((path) => {
      const text = readText(resolve(folder, path))
      return text === undefined ? [] : [[path, text]]
    }),
  )
}

export function changesOf({ tool, input, folder, shown, before, was }: ToolUse): FileDiff[] {
  if (!isRecord(input)) return []
  if (tool === 'apply_patch') {
    if (typeof input.input === 'string' && input.input) {
      return patchDiffs(input.input).map((diff) => ({ ...diff, path: shown(diff.path) }))
    }
    return textsIn(input.files).flatMap((path) => {
      const old = was && Object.hasOwn(was, path) ? was[path] : undefined
      return diffOf(shown(path), old, readText(resolve(folder, path)))
    })
  }

  const [path] = textsIn([input.file_path])
  if (!path) return []
  if (tool === 'Write') {
    return diffOf(
      shown(path),
      before,
      typeof input.content === 'string' ? input.content : undefined,
    )
  }
  if (typeof before !== 'string') return []
  if (tool === 'Edit') return diffOf(shown(path), before, edited(before, [input]))
  if (tool === 'MultiEdit') return diffOf(shown(path), before, edited(before, input.edits))
  return []
}

/** None when either text isn’t known. */
function diffOf(path: string, before?: string | null, after?: string | null): FileDiff[] {
  if (before === undefined || after === undefined) return []
  const diff = fileDiff(path, before, after)
  return diff ? [diff] : []
}

function textsIn(value: unknown): string[] {
  return Array.isArray(value) ? value.filter((one) => typeof one === 'string' && one !== '') : []
}

/** The text after all edits; undefined when one of them can’t be applied. */
function edited(before: string, edits: unknown): string | undefined {
  if (!Array.isArray(edits)) return undefined
  let text: string | undefined = before.replaceAll('\r\n', '\n')
  for (const edit of edits) {
    if (text === undefined || !isRecord(edit)) return undefined
    text = editedOnce(text, edit)
  }
  return text
}

/** One edit as Claude Code means it: the old text stands there once, unless all are replaced. */
function editedOnce(text: string, edit: Record<string, unknown>): string | undefined {
  const { old_string: oldText, new_string: newText, replace_all: all } = edit
  if (typeof oldText !== 'string' || typeof newText !== 'string') return undefined
  // No old text writes a new file, or one that is still empty.
  if (!oldText) return text.trim() ? undefined : newText
  const old = oldText.replaceAll('\r\n', '\n')
  const count = text.split(old).length - 1
  if (count === 0 || (count > 1 && all !== true)) return undefined
  // A line that is taken out takes its end along.
  const takesEnd = !newText && !old.endsWith('\n') && text.includes(`${old}\n`)
  return text.replaceAll(takesEnd ? `${old}\n` : old, () => newText)
}
