import { byOf, type Effort, isRecord, type Named } from '#packages/contracts'
import { type Engine, setupOf } from '#packages/engine'
import type { ChatApp } from '../bound.ts'
import { withMemory } from '../models/picker.ts'

/** Starts a chat with what the person asks on the home screen. */
export async function startRequest(
  { e, loop }: ChatApp,
  body: Record<string, unknown>,
  web: Named | undefined,
) {
  const { pick, remembered } = await withMemory(e)
  const by = isRecord(body.by) ? body.by : {}
  const { model, effort } =
    byOf({
      model: nonEmptyText(by.model) ?? nonEmptyText(body.model),
      effort: nonEmptyText(by.effort) ?? nonEmptyText(body.effort),
    }) ?? {}
  const chat = await loop.start(nonEmptyText(body.text)?.trim() ?? '', {
    pick,
    model,
    effort: effort ?? (model === undefined ? undefined : usualEffort(model, remembered)),
    files: textsIn(body.files),
    web,
  })
  finishSetup(e)
  return chat
}

/** The effort last chosen for the model, whichever connection runs it. */
function usualEffort(model: string, remembered: Record<string, Effort>) {
  return remembered[model] ?? remembered[model.replace(/^@[a-z0-9-]+\//, '')]
}

/** The first-run setup ends with the first request. */
function finishSetup({ store, events }: Engine) {
  const setup = setupOf(store)
  if (setup.step === 'done') return
  store.settings.set('setup', { ...setup, step: 'done' })
  events.emit({ kind: 'setup' })
}

function nonEmptyText(value: unknown): string | undefined {
  return typeof value === 'string' && value ? value : undefined
}

/** The non-empty texts of a list. */
export function textsIn(value: unknown): string[] {
  if (!Array.isArray(value)) return []
  return value.filter((one): one is string => typeof one === 'string' && one !== '')
}
