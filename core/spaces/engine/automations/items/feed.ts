import { XMLParser } from 'fast-xml-parser'
import { decodeHtml, isRecord, present, TessaryError } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { outsideFetch, readText } from '#packages/os'
import { spaces } from '../../bound.ts'
import type { SourceItem } from '../../types.ts'

const MOST_BYTES = 3_000_000
const WAIT_MS = 20_000

const outside = perEngine(({ fetch }) => outsideFetch(fetch as typeof globalThis.fetch))

/**
 * The entries of an RSS or Atom feed. Only a link that the person gave the space may lead to their
 * own network: `own`.
 */
export async function feedEntries(link: string, { own }: { own: boolean }): Promise<SourceItem[]> {
  const { host } = new URL(link)
  const get = own ? (spaces().e.fetch as typeof globalThis.fetch) : outside()
  const answer = await get(link, {
    headers: { accept: 'application/rss+xml,application/atom+xml,application/xml;q=0.9,*/*;q=0.5' },
    signal: AbortSignal.timeout(WAIT_MS),
  })
  if (!answer.ok) {
    await answer.body?.cancel()
    throw new TessaryError(`${host} said no (${answer.status}).`, { status: 502 })
  }
  const entries = entriesIn(await readText(answer, MOST_BYTES))
  if (!entries) throw new TessaryError(`${host} has no feed at that link.`, { status: 422 })
  return entries
}

/** Numbers stay text: else the guid "007" would be 7. */
const parser = new XMLParser({
  ignoreAttributes: false,
  attributeNamePrefix: '@',
  parseTagValue: false,
})

/** Undefined for a text that is no feed. */
export function entriesIn(xml: string): SourceItem[] | undefined {
  const { rss, feed, 'rdf:RDF': rdf } = parser.parse(xml)
  const home = [rss?.channel, feed, rdf].find(isRecord)
  if (!home) return undefined
  return [home.item ?? home.entry ?? []].flat().filter(isRecord).map(entryItem)
}

function entryItem(entry: Record<string, unknown>): SourceItem {
  const link = linkOf(entry.link)
  const date = textIn(entry.pubDate ?? entry.published ?? entry.updated ?? entry['dc:date'])
  const at = Date.parse(date)
  const item = present({
    title: plainText(entry.title),
    link,
    at: Number.isNaN(at) ? undefined : at,
    text: plainText(
      entry['content:encoded'] ?? entry.content ?? entry.description ?? entry.summary,
    ),
  })
  const key = textIn(entry.guid ?? entry.id) || link || JSON.stringify(item)
  return { key, item, ...(item.at && { rank: item.at }) }
}

/** Atom has one for each way to read the entry; the page is the one without a purpose of its own. */
function linkOf(links: unknown): string {
  const all = [links ?? []].flat()
  const page = all.find((link) => isRecord(link) && (link['@rel'] ?? 'alternate') === 'alternate')
  const [first] = all
  const address = isRecord(page) ? page['@href'] : undefined
  return typeof address === 'string' ? address : textIn(first)
}

/** Without the markup that entries are full of. */
function plainText(value: unknown): string {
  return decodeHtml(textIn(value).replace(/<[^<>]*>/g, ' '))
    .replace(/\s+/g, ' ')
    .trim()
}

function textIn(value: unknown): string {
  if (typeof value === 'string') return value.trim()
  if (Array.isArray(value)) return textIn(value[0])
  if (!isRecord(value)) return ''
  const inner = Object.entries(value).filter(([name]) => !name.startsWith('@'))
  return inner.map(([, part]) => [part].flat().map(textIn).join(' ')).join(' ')
}
