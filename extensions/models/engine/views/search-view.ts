import type { OfferQuery } from '#packages/models'
import { notHereYet } from '../not-here-yet.ts'
import type { SearchView } from '../types.ts'

export async function searchView(_id: string, _query: OfferQuery): Promise<SearchView> {
  return notHereYet('searchView')
}
