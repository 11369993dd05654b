import type { By } from '#packages/contracts'
import type { ComposerPicks } from '#packages/models'
import { notHereYet } from '../not-here-yet.ts'

/** Keeps who writes the automation’s changes; nothing well-formed clears it. */
export function keepBy(_automation: string, _by: unknown): By | undefined {
  return notHereYet('keepBy')
}

export function keptBy(_automation: string): By | undefined {
  return notHereYet('keptBy')
}

export async function automationPicks(_automation: string): Promise<ComposerPicks> {
  return notHereYet('automationPicks')
}
