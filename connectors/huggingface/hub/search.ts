import { count, present } from '#packages/contracts'
import { HUB, HUB_API } from '../client/addresses.ts'
import { client } from '../client/index.ts'
import type { HubItem } from './item.ts'
import { type SIZE_WORDS, sizeOf } from './sizes.ts'

/** The sizes of datasets are told by tags, so more are asked for than are wanted. */
const SIZED_PAGE = 100

/** Words that people put into a search and nobody into a name. */
const FILLER = new Set(
  'a an the some small smaller tiny little big large medium good best dataset datasets data model models for of on about with in'.split(
    ' ',
  ),
)

interface Search {
  words: string
  kind: 'model' | 'dataset'
  size?: (typeof SIZE_WORDS)[number]
  count: number
}

/** What is named by the words, the most downloaded first; else by those that say something. */
export async function searchHub({ words, kind, size, count: most }: Search) {
  const limit = size ? SIZED_PAGE : most
  const find = (said: string) =>
    client.hub<HubItem[]>(
      `${HUB_API}/${kind}s?search=${encodeURIComponent(said)}&sort=downloads&direction=-1&limit=${limit}`,
    )

  const typed = words.trim()
  let searched = typed
  let items = await find(searched)
  const telling = tellingWords(typed)
  if (!items.length && telling && telling !== typed) {
    searched = telling
    items = await find(searched)
  }
  const rows = items.filter((item) => !size || sizeOf(item)?.size === size).slice(0, most)

  const thing = size ? `${size} ${kind}` : kind
  const about = `for “${searched}”${searched === typed ? '' : ` (nothing is named “${words}”)`}`
  return {
    summary: rows.length ? `Found ${count(rows.length, thing)} ${about}` : `No ${thing}s ${about}`,
    data: rows.map((item) => rowOf(item, kind)),
  }
}

function tellingWords(words: string): string {
  return words
    .split(/\s+/)
    .filter((word) => !FILLER.has(word.toLowerCase()))
    .join(' ')
}

function rowOf(item: HubItem, kind: Search['kind']) {
  const { id, downloads = 0, likes = 0, pipeline_tag: task, lastModified } = item
  const isDataset = kind === 'dataset'
  return present({
    name: id,
    downloads,
    likes,
    task,
    size: isDataset ? (sizeOf(item)?.words ?? 'not said') : undefined,
    at: lastModified ? Date.parse(lastModified) : undefined,
    link: `${HUB}/${isDataset ? 'datasets/' : ''}${id}`,
  })
}
