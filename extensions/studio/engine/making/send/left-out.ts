import { onRunware } from '../models/registry.ts'
import { KIND_NOUNS, SERVICE_NAMES } from '../rules/kind-words.ts'
import type { MakingAsk, PreparedRequest } from '../types/ask.ts'
import type { TaskId } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'

export const LONGEST_PROMPT = 20_000

/** What of an ask isn’t heeded, whatever the settings: a sentence for each. */
export function leftOut(
  { prompt, params, via }: MakingAsk,
  {
    part: { kind },
    task,
    model,
    items,
  }: Pick<PreparedRequest, 'part' | 'task' | 'model' | 'items'>,
): string[] {
  const { name, via: own = 'openrouter' } = model
  const lines: string[] = []
  if (prompt.length > LONGEST_PROMPT) {
    lines.push(`Only the first ${LONGEST_PROMPT.toLocaleString('en')} letters are sent`)
  }
  if (kind !== 'image' && Number(params.count) > 1) {
    lines.push(`${name} makes one ${KIND_NOUNS[kind]} at a time, not ${params.count}`)
  }
  if (via && via !== own && !onRunware(model)) {
    lines.push(`${name} runs on ${SERVICE_NAMES[own]}, not on ${SERVICE_NAMES[via]}`)
  }
  if (items.some((item) => item.kind === 'text') && !readsWords(model, task.id)) {
    lines.push(`${name} doesn’t read attached words`)
  }
  return lines
}

function readsWords({ route, chat }: ModelEntry, task: TaskId): boolean {
  return route === 'chat' && !chat?.audioOut && task !== 'caption'
}
