import { problemOf } from '#packages/contracts'
import { spaces } from '../bound.ts'
import type { AddedSources, ClassifiedSource, SourceView, TypedSource } from '../types.ts'
import { classify } from './classify.ts'
import { foundations } from './foundations.ts'
import { localLink } from './local-link.ts'
import { refusal } from './refusal.ts'

/** `byPress`: by the person’s own press, which alone may add a link to their own network. */
export async function addSources(
  space: string,
  typed: TypedSource[],
  { run, byPress }: { run?: string; byPress: boolean },
): Promise<AddedSources> {
  const { sources } = foundations()
  const there = new Set(sources.list(space).map(sourceKey))
  const answer: AddedSources = { added: [], failed: [] }
  const refuse = (address: string, line: string) => void answer.failed.push({ address, line })

  for (const one of typed) {
    let source: ClassifiedSource
    try {
      source = classify(one)
    } catch (error) {
      refuse(one.address || one.kind, problemOf(error).line)
      continue
    }
    const { kind, address } = source
    const refused = refusal(source) ?? (byPress ? undefined : await localLink(address))
    if (refused) {
      refuse(address || kind, refused)
    } else if (!there.has(sourceKey(source))) {
      answer.added.push(sources.add(space, { ...source, strange: !byPress }, run))
      there.add(sourceKey(source))
    }
  }
  return answer
}

/** A space has a source once for each account that it is read through. */
function sourceKey({ kind, address, account }: Pick<SourceView, 'kind' | 'address' | 'account'>) {
  return [kind, address, spaces().e.spaces.offers.accountFor(kind, account) ?? ''].join('|')
}
