import { z } from 'zod'
import { dateWords, defineFunction, present, TASK_JOB } from '#packages/contracts'
import { QUALITIES } from '../engine/reading/formats.ts'
import { save } from '../engine/saving/save.ts'

const DOING = {
  video: 'Saving the video from a link',
  sound: 'Saving the sound from a link',
  subtitles: 'Saving the subtitles from a link',
  pictures: 'Saving the picture from a link',
}

export const fn = defineFunction({
  name: 'downloads.save',
  tier: 'action',
  says: 'Save the video or the sound behind a link into Your work, or the file a link goes straight to (a picture, a PDF)',
  input: z.object({
    link: z.string().min(1),
    as: z.enum(['video', 'sound', 'subtitles', 'pictures']).default('video'),
    quality: z.enum(QUALITIES).optional(),
    playlist: z.boolean().optional().describe('the whole playlist that the link is on'),
    language: z.string().optional().describe('subtitles in this language too, as “de”'),
    again: z.boolean().optional().describe('also when it was saved before'),
    follow: z.string().optional().describe('the id of the follow that saves it'),
  }),
  output: z.object({ download: z.string(), already: z.boolean().optional() }),
  effect: ['makes'],
  makes: 'file',
  story: {
    doing: ({ as }) => DOING[as],
    done: (_, { summary }) => summary ?? 'Saved',
  },
  undo: 'Stop it while it downloads; nothing of it is kept.',
  background: TASK_JOB,
  async run(input, ctx) {
    const { row, job, already } = await save(input, ctx)
    const download = row.id
    if (job !== undefined) {
      return { summary: `Saving “${row.title}”`, job, data: { download }, open: '#/downloads' }
    }
    if (!already) {
      return { summary: `“${row.title}” is downloading.`, data: { download }, open: '#/downloads' }
    }
    const thing = ctx.things.get(`studio:${download}`)
    return present({
      summary: `You saved this on ${dateWords(row.at, { day: 'numeric', month: 'short' })}.`,
      made: thing && [ctx.things.ref(thing)],
      data: { download, already: true },
      open: thing?.open,
    })
  },
})
