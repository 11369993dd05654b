import type { Connection } from '../../providers/types.ts'
import type { PillRow } from '../types.ts'
import type { PillModels } from './pill.ts'
import { listedRow } from './pill-rows.ts'

/**
 * What the person’s own servers and programs list. Whoever begins with one of them has no model in
 * the library that runs, and could pick nobody; a call reaches these by the connection’s own name.
 */
export async function listedRows({ providers }: Pick<PillModels, 'providers'>): Promise<PillRow[]> {
  const own = providers.conns().filter(({ state, free }) => state === 'connected' && free)
  return (await Promise.all(own.map(rowsOn))).flat()

  async function rowsOn(connection: Connection) {
    try {
      const { offers } = await providers.offersSoon(connection.id)
      const writers = offers.filter(
        ({ section, facts }) => section === 'text' && facts?.tools !== false,
      )
      const logo = providers.def(connection.provider)?.logo
      return writers.map((offer) => listedRow(offer, connection, logo))
    } catch {
      // Its row in Settings tells why.
      return []
    }
  }
}
