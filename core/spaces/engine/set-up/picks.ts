import type { By } from '#packages/contracts'
import { type ComposerPicks, composerPicks, pickByOf } from '#packages/models'
import { spaces } from '../bound.ts'
import { AGENT_ROLE } from '../shared.ts'

/** Keeps who writes the automation’s changes; nothing well-formed clears it. */
export function keepBy(automation: string, by: unknown): By | undefined {
  const picked = pickByOf(by)
  const pick = picked ? withProvider(picked) : undefined
  spaces().state.set(pickKey(automation), pick)
  return pick
}

export function keptBy(automation: string): By | undefined {
  const pick = pickByOf(spaces().state.get<unknown>(pickKey(automation), undefined))
  if (!pick) return undefined
  const by = withProvider(pick)
  if (by !== pick) spaces().state.set(pickKey(automation), by)
  return by
}

export async function automationPicks(automation: string): Promise<ComposerPicks> {
  return composerPicks(spaces().e.models, AGENT_ROLE, keptBy(automation))
}

/** The same pick when it names its provider, or when more than one runs its model. */
function withProvider(by: By): By {
  return spaces().e.models.who.asRun(by, 'An automation')
}

function pickKey(automation: string) {
  return `by:${automation}`
}
