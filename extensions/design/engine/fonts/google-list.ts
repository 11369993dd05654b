import { statSync } from 'node:fs'
import { join } from 'node:path'
import { z } from 'zod'
import { parseJson, TessaryError } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { Clock, writeAtomic } from '#packages/store'
import { textIn } from '../folder/write-changed.ts'
import { designFetch } from '../store/design.ts'

export interface GoogleHit {
  family: string
  category: string
  /** How many there are. */
  styles: number
  variable: boolean
  arabic: boolean
}

const LIST = 'https://fonts.google.com/metadata/fonts'
const FRESH_MS = 7 * 86_400_000

/** Google Fonts gives WOFF2 files only to browsers that it knows. */
export const AS_BROWSER = {
  'user-agent':
    'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/130.0.0.0 Safari/537.36',
}

const googleFamily = z.object({
  family: z.string(),
  category: z.string().catch(''),
  /** By style: "400" is upright, "400i" italic. */
  fonts: z
    .record(
      z.string(),
      z.unknown().transform(() => 1 as const),
    )
    .catch({}),
  axes: z.array(z.object({ tag: z.string(), min: z.number(), max: z.number() })).catch([]),
  subsets: z.array(z.string()).catch([]),
  /** The most used is 1. */
  popularity: z.number().optional().catch(undefined),
})
export type GoogleFamily = z.output<typeof googleFamily>

const listAnswer = z.object({ familyMetadataList: z.array(googleFamily).default([]) })

/** All families of Google Fonts, asked for at most once a week. */
export async function googleMeta(cacheFolder: string): Promise<GoogleFamily[]> {
  const file = join(cacheFolder, 'google-fonts.json')
  const writtenAt = statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0
  const lastList = Clock.now() - writtenAt < FRESH_MS ? parseJson(textIn(file) ?? '') : undefined
  if (Array.isArray(lastList)) return lastList

  const response = await askGoogle(LIST, 'Check the connection, then ask again.')
  const text = await response.text()
  const answer = listAnswer.safeParse(parseJson(text.replace(/^\)\]\}'\s*/, '')))
  if (!response.ok || !answer.success) {
    throw new TessaryError('Google Fonts didn’t answer.', {
      status: 502,
      detail: response.ok
        ? `Not a list of fonts: ${text.slice(0, 300)}`
        : `HTTP ${response.status}`,
      fix: 'Ask again in a moment.',
    })
  }
  const families = answer.data.familyMetadataList
  if (families.length > 0) writeAtomic(file, JSON.stringify(families))
  return families
}

/** The families that fit the words, the best and then the most used first. */
export async function searchGoogle(
  cacheFolder: string,
  words: string,
  limit = 40,
): Promise<GoogleHit[]> {
  const sought = words.trim().toLowerCase()
  const ranked = (await googleMeta(cacheFolder)).flatMap((its, place) => {
    const rank = familyRank(its, sought)
    return rank === undefined ? [] : [{ its, rank, place: its.popularity ?? place }]
  })
  ranked.sort((a, b) => a.rank - b.rank || a.place - b.place)
  return ranked.slice(0, limit).map(({ its }) => ({
    family: its.family,
    category: categoryOf(its),
    styles: Object.keys(its.fonts).length,
    variable: its.axes.some(({ tag }) => tag === 'wght'),
    arabic: its.subsets.includes('arabic'),
  }))
}

export function categoryOf({ category }: GoogleFamily): string {
  return category.toLowerCase().replace('_', ' ')
}

/** Throws when nothing answers; a refusal is for the caller to tell. */
export async function askGoogle(address: string, fix?: string) {
  try {
    return await designFetch(address, { headers: AS_BROWSER })
  } catch (error) {
    const line = `Google Fonts isn’t reachable from this ${platformWords().computer}.`
    throw new TessaryError(line, { status: 502, detail: String(error), fix })
  }
}

function familyRank(its: GoogleFamily, sought: string) {
  const name = its.family.toLowerCase()
  if (!sought || name === sought) return 0
  if (name.startsWith(sought)) return 1
  if (name.includes(sought)) return 2
  const fits = categoryOf(its).includes(sought)
  return fits || (sought === 'arabic' && its.subsets.includes('arabic')) ? 3 : undefined
}
