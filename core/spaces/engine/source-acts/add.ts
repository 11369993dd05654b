import { badInput, count, type FunctionContext, type FunctionResult } from '#packages/contracts'
import type { Space } from '#packages/spaces'
import { isOwnPress } from '../asked/own-press.ts'
import { spaceCard } from '../asked/space-card.ts'
import { changed, spaces } from '../bound.ts'
import { nounsOf } from '../offers/words.ts'
import { touch } from '../records/spaces.ts'
import { addSources } from '../sources/add-sources.ts'
import type { SourceView, TypedSource } from '../types.ts'

type Named = Pick<Space, 'id' | 'name'>

/** What was there already is no failure; when nothing else went in, the first failure is thrown. */
export async function addTo(
  space: Named,
  sources: TypedSource[],
  { run, caller }: FunctionContext,
): Promise<FunctionResult> {
  if (sources.length === 0) throw badInput('Say what to add: a link, a folder, a channel.')
  const options = { run: run.id, byPress: isOwnPress(caller) }
  const { added, failed } = await addSources(space.id, sources, options)
  const [problem] = failed
  if (problem && added.length === 0) {
    throw badInput(failed.length > 1 ? `None of those went in. ${problem.line}` : problem.line)
  }
  if (added.length > 0) {
    touch(space.id)
    changed(space.id)
  }

  const failures = failed.length > 0 ? `; ${failed.length} didn’t go in` : ''
  return spaceCard(space, `${addedWords(space, added, sources.length)}${failures}`, {
    added: added.map(({ id }) => id),
    kinds: added.map(({ kind }) => kind),
    failed,
  })
}

function addedWords({ name }: Named, added: SourceView[], asked: number): string {
  const [first] = added
  if (!first) return `${name} has ${asked > 1 ? 'them' : 'it'} already`
  const { kind, title, state } = first
  if (added.length === 1) {
    return state === 'waiting'
      ? `${title} waits in ${name} until ${serviceOf(kind)} is connected`
      : `Added “${title}” to ${name}`
  }
  const isOneKind = added.every((source) => source.kind === kind)
  const [one, many] = isOneKind ? nounsOf(kind) : ['source']
  const what = count(added.length, one, many)
  return `Added ${what} to ${name}`
}

function serviceOf(kind: string): string {
  return spaces().e.spaces.offers.find(kind)?.by.name ?? 'its account'
}
