import type { OfferQuery } from '#packages/models'
import { models } from '../bound.ts'
import type { SearchView } from '../types.ts'
import { failureLine } from './failure-line.ts'
import { offerRows } from './offer-rows.ts'

/** A provider’s own search; no words find nothing. */
export async function searchView(id: string, query: OfferQuery): Promise<SearchView> {
  const none = { words: query.words, rows: [], total: 0, running: 0, more: false }
  if (!query.words.trim()) return { ...none, words: '' }
  try {
    const { offers, ...counts } = await models().core.providers.search(id, query)
    return { words: query.words, rows: offerRows(id, offers), ...counts }
  } catch (error) {
    return { ...none, failed: failureLine(error) }
  }
}
