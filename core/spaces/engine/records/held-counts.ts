import type { Thing } from '#packages/contracts'
import type { Claim, SourceHead } from '#packages/spaces'
import type { HeldCount } from '../types.ts'

/** What a space holds, by app and by kind of source: what came first stands first. */
export function heldCounts(
  held: { claim: Pick<Claim, 'at'>; thing: Pick<Thing, 'app'> }[],
  sources: Pick<SourceHead, 'kind' | 'at'>[],
): HeldCount[] {
  const lots = [
    ...held.map(({ claim, thing }) => ({ key: `app:${thing.app}`, at: claim.at })),
    ...sources.map(({ kind, at }) => ({ key: `kind:${kind}`, at })),
  ]
  return [...Map.groupBy(lots, ({ key }) => key)]
    .map(([key, same]) => ({
      key,
      count: same.length,
      first: same.reduce((first, { at }) => Math.min(first, at), Number.POSITIVE_INFINITY),
    }))
    .sort((one, other) => one.first - other.first || (one.key < other.key ? -1 : 1))
    .map(({ key, count }) => ({ key, count }))
}
