import type { MakingNow, Milestone } from '../types/making.ts'
import type { Piece } from '../types/seen.ts'

type Did = Milestone['did'] | MakingNow['did']
type Thing = Pick<Milestone, 'kind' | 'name'> & Pick<Piece, 'part'>

const WHO: Partial<Record<Did, string>> = {
  changed: 'Changed who it is',
  failed: 'Couldn’t make it read',
  making: 'Making who it is',
}

const VERBS: Record<Did, string> = {
  made: 'Made',
  changed: 'Changed',
  out: 'Took out',
  failed: 'Couldn’t make',
  making: 'Making',
}

/** The line for what was done with a thing. */
export function wordsOf(did: Did, { kind, name, part }: Thing): string {
  if (kind === 'look') return 'Looked at the screen'
  if (part === 'logo') return 'Couldn’t draw its logo'
  if (kind === 'extension') return WHO[did] ?? `Named it ${name}`
  if (kind === 'reach') return `${did === 'made' ? 'Added' : VERBS[did]} ${name}`
  return `${VERBS[did]} the ${kind} ${name}`
}
