import { messageOf } from '#packages/contracts'
import type { Connection } from '#packages/models'
import { settings } from '../bound.ts'

/** A server that lists more passes on other people’s models. */
const MOST = 20

/**
 * The library ships with the models of the big companies. Whoever begins with a server of their own,
 * or with a program on this computer, has none of them, and nobody could answer: then the models of
 * that connection come along.
 */
export async function addFirstModels(connection: Connection) {
  const { e } = settings()
  const { providers, library } = e.models
  if (library.runs({ section: 'text' }).length > 0) return
  try {
    const offers = await providers.offers(connection.id)
    const writers = offers.filter(({ section }) => section === 'text').slice(0, MOST)
    for (const offer of writers) library.add(connection, offer)
    if (writers.length > 0) e.events.emit({ kind: 'app', app: 'models', what: 'library' })
  } catch (error) {
    // It is connected all the same.
    e.log(`settings: couldn’t read the models of ${connection.name}`, messageOf(error))
  }
}
