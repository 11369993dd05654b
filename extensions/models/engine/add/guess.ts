import { type FunctionResult, inWords, missing } from '#packages/contracts'
import { changed, models } from '../bound.ts'
import { refused } from '../refused.ts'
import type { AddInput } from '../types.ts'
import { added, answer } from './answer.ts'
import { wayOf, ways } from './conn-of.ts'
import { findOffer, sameName } from './find-offer.ts'

/** Adds a model named without a provider: a pick that was taken out, or what a list holds. */
export async function guess({ model = '' }: AddInput): Promise<FunctionResult> {
  const { library, providers } = models().core
  const query = model.trim()
  if (!query) {
    throw refused('Which model? Give its id or name, and the provider to add it from.')
  }
  const pick = library
    .picks()
    .find(({ id, name, removed }) => removed && (id === query || sameName(name, query)))
  const back = pick && library.restore(pick.id)
  if (back) {
    changed('library')
    return added(back, `Put ${back.name} back in your library.`, true)
  }

  const connected = ways().filter(({ state }) => state === 'connected')
  const lists = connected
    .filter((connection) => wayOf(connection) === 'list')
    .map(async (connection) => {
      // One whose list can’t be read may not be the one that is meant.
      const offers = await providers.offers(connection.id).catch(() => [])
      return { connection, offer: findOffer(offers, query) }
    })
  for (const list of lists) {
    const { connection, offer } = await list
    if (offer) return answer(connection, offer)
  }
  const ids = inWords(connected.map(({ id }) => id))
  throw missing(
    `No provider you connected lists “${query}”.`,
    ids ? `Name the provider: ${ids}.` : 'Connect a provider in Settings › Accounts.',
  )
}
