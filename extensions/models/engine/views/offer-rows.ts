import { present } from '#packages/contracts'
import { exampleFor, type Offer, providerName } from '#packages/models'
import { models } from '../bound.ts'
import type { OfferRow } from '../types.ts'

/** The library’s model behind a provider’s own name, and who else runs it. */
type InLibrary = ReadonlyMap<string, Pick<OfferRow, 'also'> & { id: string }>

/** What a connection offers, as lists show it. */
export function offerRows(connection: string, offers: readonly Offer[]): OfferRow[] {
  const inLibrary = inLibraryOf(connection)
  const { providers } = models().core
  const mark = providers.def(providers.get(connection)?.provider ?? connection)?.logo
  return offers.map((offer) => {
    const { id, name, section, maker, price, created, worth, facts } = offer
    const { downloads, updated, through, inference, bytes, fits, path } = offer
    const own = inLibrary.get(id)
    return present({
      id,
      name,
      section,
      maker,
      logo: offer.logo ?? facts?.logo ?? mark ?? 'generic',
      takes: offer.takes ?? facts?.takes ?? ['words'],
      makes: offer.makes ?? facts?.makes ?? ['words'],
      price,
      example: exampleFor(price),
      created,
      worth,
      inLibrary: own?.id ?? null,
      also: own?.also,
      downloads,
      updated,
      through,
      inference,
      bytes,
      fits,
      path,
    })
  })
}

function inLibraryOf(connection: string): InLibrary {
  const { library } = models().core
  const rows = new Map<string, Pick<OfferRow, 'also'> & { id: string }>()
  for (const { id, runs, providers } of library.runBy(connection).runs) {
    const others = [...new Set(providers)].filter((provider) => provider !== connection)
    const also = others.length > 0 ? others.map(otherOf) : undefined
    for (const { provider, model } of runs) {
      if (provider === connection) rows.set(model, { id, also })
    }
  }
  return rows
}

function otherOf(id: string) {
  const { providers } = models().core
  const logo = providers.def(providers.get(id)?.provider ?? id)?.logo ?? 'generic'
  return { id, name: providerName(providers, id), logo }
}
