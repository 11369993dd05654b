import { relative, resolve } from 'node:path'
import { realOf, type ToolCall, textArg } from '#packages/agent'
import { MAKING } from '../engine/texts.ts'
import type { MakerState } from '../engine/types/maker.ts'

const WRITES = ['write_file', 'edit_file', 'delete_file']

/** Refuses to write where only the engine writes; undefined lets the call pass. */
export function guard({ name, args }: ToolCall, { folder }: MakerState): string | undefined {
  if (!WRITES.includes(name)) return undefined
  const path = textArg(args, 'path')
  // Some file systems find ".making" under ".MAKING" too.
  const [top] = fromFolder(path.trim(), folder).toLowerCase().split(/[/\\]/)
  if (top !== MAKING) return undefined
  return `error: ${MAKING}/ is The Tessary’s own (not ${path}); write the extension’s files beside it.`
}

/** As the file tools find it: a link leads to where it points. */
function fromFolder(path: string, folder: string) {
  if (!folder) return path
  const absolute = resolve(folder, path)
  return relative(realOf(folder) ?? folder, realOf(absolute) ?? absolute)
}
