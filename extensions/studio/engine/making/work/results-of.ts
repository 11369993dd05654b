import { present } from '#packages/contracts'
import { outputsOf } from '../records/lookups.ts'
import { kindOfOutput } from '../rules/kind-words.ts'
import type { MakingKind } from '../types/grid.ts'
import type { MakingRequest } from '../types/records.ts'

/** A result as functions give it. */
export interface ResultFacts {
  /** "3.1": what it is called in its project. */
  ref: string
  id: string
  kind: MakingKind
  text?: string
  /** The Library’s item, once it is kept. */
  item?: string
}

export function resultsOf({ id: request, seq }: MakingRequest): ResultFacts[] {
  return outputsOf(request).map(({ id, idx, kind, text, kept }) =>
    present({
      ref: `${seq}.${idx}`,
      id,
      kind: kindOfOutput(kind),
      text: text || undefined,
      item: kept,
    }),
  )
}
