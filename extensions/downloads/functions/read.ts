import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { read } from '../engine/reading/read.ts'
import { readWords } from '../engine/reading/read-words.ts'

const SIZES = z.object({
  best: z.number().optional(),
  '1080p': z.number().optional(),
  '720p': z.number().optional(),
  sound: z.number().optional(),
})

const READ = z.object({
  state: z.string().describe('“found” or “tweet”, else why it can’t be had'),
  link: z.string(),
  site: z.string(),
  siteName: z.string(),
  title: z.string().optional(),
  who: z.string().optional(),
  posted: z.number().optional(),
  seconds: z.number().optional(),
  best: z.string().optional().describe('the greatest height, as “1080p”'),
  file: z.string().optional().describe('what a straight file is'),
  sizes: SIZES.optional().describe('bytes by quality'),
  subtitles: z.array(z.object({ lang: z.string(), name: z.string() })).optional(),
  playlist: z
    .object({ title: z.string(), count: z.number(), seconds: z.number(), sizes: SIZES })
    .optional(),
  tweet: z
    .object({
      name: z.string(),
      handle: z.string(),
      text: z.string(),
      posted: z.number(),
      pictures: z.number(),
      videos: z.number(),
    })
    .optional(),
  saved: z.unknown().optional().describe('earlier saves'),
})

export const fn = defineFunction({
  name: 'downloads.read',
  tier: 'read',
  says: 'What a link holds: title, site, length, qualities and sizes, subtitles, playlist size; for a tweet, its words, who posted it and when',
  input: z.object({ link: z.string().min(1) }),
  output: READ,
  effect: ['reads'],
  story: {
    doing: () => 'Reading the link',
    done: (_, { summary }) => summary ?? 'Read the link',
  },
  async run({ link }, { caller }) {
    const data = await read(link, caller)
    const isRead = data.state === 'found' || data.state === 'tweet'
    return { state: isRead ? 'done' : 'failed', summary: readWords(data), data }
  },
})
