import { badInput, count } from '#packages/contracts'
import { changed, settings } from '../bound.ts'
import type { Said } from '../types.ts'
import { refusalOf } from './said.ts'

/** A server that lists more passes on other people’s models: there each is picked in Models. */
const MOST = 20

/**
 * Puts the models of the person’s own server or program into the library, which ships with those of
 * the big companies alone. Until then nobody picks them.
 */
export async function addModels(id: string): Promise<Said> {
  const { e } = settings()
  const { providers, library } = e.models
  const own = () => {
    const connection = providers.get(id)
    if (connection?.free && connection.state !== 'off') return connection
    throw badInput(`There is no server or program of yours called ${id}.`)
  }
  own()
  const offers = await providers.offers(id).catch(refusalOf)
  if ('ok' in offers) return offers
  // The person may have removed it while its list was read.
  const connection = own()
  const writers = offers.filter(({ section }) => section === 'text').slice(0, MOST)
  for (const offer of writers) library.add(connection, offer)
  e.events.emit({ kind: 'app', app: 'models', what: 'library' })
  changed('accounts')
  return { ok: true, line: `${connection.name} runs ${count(writers.length, 'model')} for you.` }
}
