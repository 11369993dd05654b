import type { By } from '#packages/contracts'
import { type ComposerPicks, composerPicks, pickByOf } from '#packages/models'
import { spaces } from '../bound.ts'
import { AGENT_ROLE } from '../shared.ts'

/** Keeps who writes the automation’s changes; nothing well-formed clears it. */
export function keepBy(automation: string, by: unknown): By | undefined {
  const kept = pickByOf(by) ?? undefined
  spaces().state.set(keyOf(automation), kept)
  return kept
}

export function keptBy(automation: string): By | undefined {
  return spaces().state.get<By | undefined>(keyOf(automation), undefined)
}

export async function automationPicks(automation: string): Promise<ComposerPicks> {
  return composerPicks(spaces().e.models, AGENT_ROLE, keptBy(automation))
}

function keyOf(automation: string) {
  return `by:${automation}`
}
