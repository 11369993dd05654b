import { changesOf } from '#packages/diffs'
import {
  type Fields,
  fieldsOf,
  inside,
  kept,
  recordOf,
  targetOf,
  textOf,
  toolOf,
} from '#packages/helpers'
import type { SessionItem, StepItem } from '../types.ts'
import { didStep } from './did-step.ts'
import { writtenAt } from './heads.ts'
import { argumentsOf, patchOf } from './patch-of.ts'
import { saidIn, wordsOf } from './words.ts'

/** With it Codex runs a script of its own that uses the real tools, which the file tells of beside it. */
const SCRIPT = 'exec'

/** Reads a session that Codex kept of its work in the folder. */
export function codexItems(folder: string) {
  const items: SessionItem[] = []
  const steps = new Map<unknown, StepItem>()
  const scripts = new Set<StepItem>()
  const relative = (path: string) => inside(path, folder)

  /** What a tool did, in place of the call or the script that had it do so. */
  function did(item: Fields, at: number) {
    const step = didStep(item, at, folder)
    if (!step) return
    const call = steps.get(item.id)
    for (const stale of call ? [call] : scripts) {
      const place = items.indexOf(stale)
      if (place >= 0) items.splice(place, 1)
    }
    scripts.clear()
    items.push(step)
  }

  function use(item: Fields, at: number) {
    const patch = patchOf(item)
    const name = patch ? 'apply_patch' : (textOf(item.name) ?? 'tool')
    const input = patch ? { input: patch } : inputOf(item)
    const id = textOf(item.call_id) ?? textOf(item.id) ?? String(items.length)
    const step: StepItem = {
      kind: 'step',
      id,
      at,
      tool: toolOf(name, input),
      target: targetOf(name, input, folder),
      state: 'done',
    }
    const diff = patch ? changesOf({ tool: name, input, folder, shown: relative }) : []
    if (diff.length > 0) step.diff = diff
    steps.set(id, step)
    if (name === SCRIPT) scripts.add(step)
    items.push(step)
  }

  return {
    items,
    take({ type, payload, timestamp }: Fields) {
      const item = fieldsOf(payload)
      const at = writtenAt(timestamp) ?? 0
      if (type === 'event_msg' && item.type === 'item_completed') did(fieldsOf(item.item), at)
      if (type !== 'response_item') return
      switch (item.type) {
        case 'message': {
          const text = saidIn(item.content)
          if (text && item.role === 'user') items.push({ kind: 'me', at, text })
          if (text && item.role === 'assistant') items.push({ kind: 'said', at, text })
          break
        }
        case 'function_call':
        case 'custom_tool_call':
          use(item, at)
          break
        case 'function_call_output':
        case 'custom_tool_call_output': {
          const step = steps.get(item.call_id)
          const output = outputOf(item.output)
          if (step && output) step.output = kept(output)
        }
      }
    },
  }
}

function inputOf(item: Fields): Fields {
  return item.type === 'function_call' ? argumentsOf(item) : { input: item.input }
}

/** A text, a list of texts, or either of them in a record, which may be written as JSON. */
function outputOf(output: unknown): string {
  const fields = typeof output === 'string' ? recordOf(output) : fieldsOf(output)
  return wordsOf(fields?.output ?? output)
}
