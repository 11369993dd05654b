import { changesOf } from '#packages/diffs'
import {
  type Fields,
  fieldsOf,
  inside,
  kept,
  recordsIn,
  targetOf,
  textOf,
  toolOf,
} from '#packages/helpers'
import type { SessionItem, StepItem } from '../types.ts'
import { writtenAt } from './heads.ts'
import { saidIn, wordsOf } from './words.ts'

/** Reads a session that Claude Code kept of its work in the folder. */
export function claudeItems(folder: string) {
  const items: SessionItem[] = []
  const uses = new Map<unknown, { step: StepItem; tool: string; input: unknown }>()

  function use({ id, name, input }: Fields, at: number) {
    const tool = textOf(name)
    if (typeof id !== 'string' || !tool) return
    const target = targetOf(tool, input, folder)
    const step: StepItem = {
      kind: 'step',
      id,
      at,
      tool: toolOf(tool, input),
      target,
      state: 'done',
    }
    uses.set(id, { step, tool, input })
    items.push(step)
  }

  /** `told` is what the tool told of its work besides its words. */
  function result({ tool_use_id: id, content, is_error: failed }: Fields, told: Fields) {
    const use = uses.get(id)
    if (!use) return
    const { step, tool, input } = use
    const output = wordsOf(content)
    if (output) step.output = kept(output)
    if (failed) {
      step.state = 'failed'
      const [, exit] = (tool === 'Bash' && /^Exit code (\d+)/.exec(output)) || []
      if (exit) step.exit = Number(exit)
    } else if ('originalFile' in told) {
      const before = textOf(told.originalFile) ?? null
      const relative = (path: string) => inside(path, folder)
      const diff = changesOf({ tool, input, folder, shown: relative, before })
      if (diff.length > 0) step.diff = diff
    }
  }

  return {
    items,
    take({ type, message, timestamp, toolUseResult, isMeta, isSidechain }: Fields) {
      if (isMeta || isSidechain) return
      const at = writtenAt(timestamp) ?? 0
      const { content } = fieldsOf(message)
      if (type === 'user') {
        for (const part of recordsIn(content)) {
          if (part.type === 'tool_result') result(part, fieldsOf(toolUseResult))
        }
        const text = saidIn(content)
        if (text) items.push({ kind: 'me', at, text })
      }
      if (type === 'assistant') {
        for (const part of recordsIn(content)) {
          const text = textOf(part.text)
          if (part.type === 'text' && text?.trim()) items.push({ kind: 'said', at, text })
          if (part.type === 'tool_use') use(part, at)
        }
      }
    },
  }
}
