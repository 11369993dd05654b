import { present } from '#packages/contracts'
import { HUB, HUB_API, ROWS } from '../client/addresses.ts'
import { client } from '../client/index.ts'
import type { HubItem } from './item.ts'

const MOST_ROWS = 10
const ABOUT_LETTERS = 1_000

interface Split {
  config: string
  split: string
}

/** A dataset with the first rows of one split: the one named, else its training data. */
export async function readDataset(name: string, wanted?: string) {
  const {
    id,
    downloads = 0,
    likes = 0,
    description,
  } = await client.hub<HubItem & { description?: string }>(
    `${HUB_API}/datasets/${name}`,
    `The dataset ${name}`,
  )
  // Many datasets can’t be looked into; what is known of them still helps.
  // Only the Hub itself follows a dataset’s old names.
  const splits = await splitsOf(id).catch(() => [])
  const split =
    splits.find((one) => one.split === wanted) ??
    splits.find((one) => one.split === 'train') ??
    splits[0]
  const rows = split ? await firstRows(id, split).catch(() => []) : []

  const names = [...new Set(splits.map((one) => one.split))]
  return {
    summary: `${id}: ${[...names, `${downloads} downloads`].join(', ')}`,
    data: present({
      name: id,
      downloads,
      likes,
      about: description?.slice(0, ABOUT_LETTERS) || undefined,
      splits,
      rows,
      link: `${HUB}/datasets/${id}`,
    }),
  }
}

async function splitsOf(name: string): Promise<Split[]> {
  const address = `${ROWS}/splits?dataset=${encodeURIComponent(name)}`
  return (await client.hub<{ splits?: Split[] }>(address)).splits ?? []
}

async function firstRows(name: string, { config, split }: Split): Promise<unknown[]> {
  const query = Object.entries({ dataset: name, config, split })
    .map(([field, value]) => `${field}=${encodeURIComponent(value)}`)
    .join('&')
  const { rows = [] } = await client.hub<{ rows?: { row: unknown }[] }>(
    `${ROWS}/first-rows?${query}`,
  )
  return rows.slice(0, MOST_ROWS).map(({ row }) => row)
}
