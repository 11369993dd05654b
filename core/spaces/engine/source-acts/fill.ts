import { badInput, type FunctionContext, type FunctionResult } from '#packages/contracts'
import type { Space } from '#packages/spaces'
import { isOwnPress } from '../asked/own-press.ts'
import { spaceCard } from '../asked/space-card.ts'
import { changed } from '../bound.ts'
import { aOf } from '../offers/words.ts'
import { touch } from '../records/spaces.ts'
import { classify } from '../sources/classify.ts'
import { foundations } from '../sources/foundations.ts'
import { localLink } from '../sources/local-link.ts'
import { refusal } from '../sources/refusal.ts'
import { sourceIn } from './source-in.ts'

/** Says where a source is that waited for its service. */
export async function fill(
  space: Pick<Space, 'id' | 'name'>,
  source: string,
  { address = '', title, account }: { address?: string; title?: string; account?: string },
  { run, caller }: FunctionContext,
): Promise<FunctionResult> {
  const { id, kind, title: old, state } = sourceIn(space, source)
  if (state !== 'waiting') throw badInput(`“${old}” isn’t waiting for anything.`)

  const typed = classify({ kind, address, title, account })
  if (typed.kind !== kind) {
    throw badInput(`That is ${aOf(typed.kind)}, not ${aOf(kind)}.`)
  }
  const strange = !isOwnPress(caller)
  const refused = refusal(typed) ?? (strange ? await localLink(typed.address) : undefined)
  if (refused) throw badInput(refused)
  const filled = foundations().sources.fill(space.id, id, { ...typed, strange }, run.id)
  touch(space.id)
  changed(space.id)
  return spaceCard(space, `Added “${filled.title}” to ${space.name}`, {
    source: filled.id,
  })
}
