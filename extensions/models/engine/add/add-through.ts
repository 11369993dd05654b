import { type FunctionContext, type FunctionResult, missing } from '#packages/contracts'
import type { Connection } from '#packages/models'
import { platformWords } from '#packages/os'
import { models } from '../bound.ts'
import { refused } from '../refused.ts'
import type { AddInput } from '../types.ts'
import { answer } from './answer.ts'
import { connOf, wayOf } from './conn-of.ts'
import { closeOffers, findOffer } from './find-offer.ts'
import { fromPull } from './from-pull.ts'
import { fromSearch } from './from-search.ts'
import { guess } from './guess.ts'

/** Adds the one model meant, or says plainly why not. A pull needs the call that waits for it. */
export async function addThrough(input: AddInput, ctx?: FunctionContext): Promise<FunctionResult> {
  await models().core.ready()
  if (!input.provider?.trim()) return guess(input)

  const connection = connOf(input.provider)
  switch (wayOf(connection)) {
    case 'builtin':
      return fromSystem(connection)
    case 'files':
      return fromFiles(connection, input)
    case 'pull':
      return fromPull(connection, input, ctx)
    case 'search':
      return fromSearch(connection, input)
    default:
      return fromList(connection, input)
  }
}

async function fromSystem(connection: Connection) {
  const [model] = await offersOf(connection, true)
  if (model) return answer(connection, model)
  throw refused(
    `${connection.name} has no model on this ${platformWords().computer} now.`,
    'Check that it is on in System Settings.',
  )
}

async function fromFiles(connection: Connection, { path = '', model = '' }: AddInput) {
  const { id, name } = connection
  const place = path.trim()
  if (place) return answer(connection, await models().core.providers.open(id, place))

  const query = model.trim()
  if (!query) throw refused(`Give where a model is, or its file, for ${name}.`)
  const offer = findOffer(await offersOf(connection, true), query)
  if (offer) return answer(connection, offer)
  throw missing(`${name} has no model called “${query}” in its places.`, 'Give its path instead.')
}

async function fromList(connection: Connection, { model, query = '' }: AddInput) {
  const { name } = connection
  const id = (model ?? query).trim()
  if (!id) throw refused(`Which model? Give its id from ${name}’s list.`)
  const offers = await offersOf(connection)
  const offer = findOffer(offers, id)
  if (offer) return answer(connection, offer)

  const close = closeOffers(offers, id).map((one) => `${one.name} (${one.id})`)
  const closest = close.length > 0 ? ` Close: ${close.join(', ')}.` : ''
  throw missing(`${name} doesn’t list “${id}”.${closest}`, 'Use an id from its list.')
}

function offersOf({ id }: Connection, fresh = false) {
  return models().core.providers.offers(id, fresh)
}
