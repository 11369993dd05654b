import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { COMMON, filesInput, MADE_OUTPUT, TRIM } from '../engine/calls/call-input.ts'
import { makeEach, storyOf } from '../engine/calls/make-each.ts'
import { makeVideo } from '../engine/makers/video.ts'
import { VIDEO_TO } from '../engine/ways/formats.ts'

const NAME = 'convert.make_video'

export const fn = defineFunction({
  name: NAME,
  tier: 'action',
  says: `Make a video, or several (each one), into an mp4 (from mov, mkv, webm, avi) or a gif, at 1080p or 720p and trimmed if asked; into the Library by default, or beside the original (into: beside); free, on this ${platformWords().computer}`,
  input: z.object({
    ...filesInput('The video, by its path', 'Or several videos: each becomes the kind asked'),
    to: z.enum(VIDEO_TO).describe('What it becomes'),
    size: z
      .enum(['1080p', '720p'])
      .optional()
      .describe('Its short side at most (never made bigger)'),
    ...TRIM,
    ...COMMON,
  }),
  output: MADE_OUTPUT,
  effect: ['makes'],
  makes: 'file',
  story: storyOf('a video', 'videos'),
  undo: 'Stop it while it runs; delete the new files after. The originals are never changed.',
  run(call, ctx) {
    return makeEach(ctx, call, {
      fn: NAME,
      to: call.to,
      media: true,
      make: (making) => makeVideo(making, call),
    })
  },
})
