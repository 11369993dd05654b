import { z } from 'zod'
import { count as counted, defineFunction } from '#packages/contracts'
import { find } from '../engine/reading/find.ts'

const VIDEO = z.object({
  title: z.string(),
  link: z.string(),
  who: z.string().optional(),
  seconds: z.number(),
  site: z.string(),
})

export const fn = defineFunction({
  name: 'downloads.find',
  tier: 'read',
  says: 'Find a video to save, by words',
  input: z.object({
    words: z.string().min(1),
    count: z.int().min(1).max(20).optional().describe('how many, 5 when left out'),
  }),
  output: z.array(VIDEO),
  effect: ['reads'],
  story: {
    doing: ({ words }) => `Looking for “${words}”`,
    done: (_, { summary }) => summary ?? 'Looked',
  },
  async run({ words, count }) {
    const videos = await find(words, count)
    const { length } = videos
    return {
      summary: length > 0 ? `Found ${counted(length, 'video')}` : 'Found nothing',
      data: videos,
    }
  },
})
