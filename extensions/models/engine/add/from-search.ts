import { type FunctionResult, missing } from '#packages/contracts'
import type { Connection } from '#packages/models'
import { platformWords } from '#packages/os'
import { models } from '../bound.ts'
import { refused } from '../refused.ts'
import type { AddInput } from '../types.ts'
import { answer } from './answer.ts'

const DOWNLOADS = 'downloads'

/** Adds a model of a provider that is searched: the one of an exact id, or the best for words. */
export async function fromSearch(
  connection: Connection,
  { model = '', query = '' }: AddInput,
): Promise<FunctionResult> {
  const id = model.trim()
  if (id) return exactly(connection, id)
  const words = query.trim()
  if (words) return bestFor(connection, words)
  throw refused(`Give ${connection.name} a model id or words to search for.`)
}

async function exactly(connection: Connection, id: string) {
  const { name } = connection
  const { offers } = await search(connection, { words: id, inference: false })
  const offer = offers.find((one) => one.id.toLowerCase() === id.toLowerCase())
  if (!offer) {
    throw missing(
      `${name} has no model called “${id}”.`,
      'Search with words instead: models.add with query.',
    )
  }
  if (!offer.inference) {
    throw refused(
      `${offer.id} can’t run on ${name}’s inference: nobody serves it there.`,
      `Pick one that runs on inference, or pull a small one onto this ${platformWords().computer} with Ollama.`,
    )
  }
  return answer(connection, offer)
}

async function bestFor(connection: Connection, words: string) {
  const { name } = connection
  const served = await search(connection, { words, inference: true, order: DOWNLOADS })
  const offer = served.offers.find(({ inference }) => inference)
  if (offer) return answer(connection, offer)

  const all = await search(connection, { words, inference: false, order: DOWNLOADS })
  const ids = all.offers.slice(0, 3).map(({ id }) => id)
  if (ids.length === 0) {
    throw missing(`${name} has nothing for “${words}”.`, 'Search with other words.')
  }
  throw missing(
    `Nothing for “${words}” runs on ${name}’s inference. Found: ${ids.join(', ')}.`,
    'None of these can run for you there; search with other words, or pull a small one with Ollama.',
  )
}

function search({ id }: Connection, query: { words: string; inference: boolean; order?: string }) {
  return models().core.providers.search(id, query)
}
