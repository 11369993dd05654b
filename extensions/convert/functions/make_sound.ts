import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { COMMON, filesInput, MADE_OUTPUT, TRIM } from '../engine/calls/call-input.ts'
import { makeEach, storyOf } from '../engine/calls/make-each.ts'
import { makeSound } from '../engine/makers/sound.ts'
import { SOUND_TO } from '../engine/ways/formats.ts'

const NAME = 'convert.make_sound'

export const fn = defineFunction({
  name: NAME,
  tier: 'action',
  says: `Make a sound, or several (each one), into another kind of sound (mp3, m4a, wav, flac, ogg), or take the sound out of a video, trimmed if asked; into the Library by default, or beside the original (into: beside); free, on this ${platformWords().computer}`,
  input: z.object({
    ...filesInput('The sound or the video, by its path', 'Or several: each becomes the kind asked'),
    to: z.enum(SOUND_TO).describe('What it becomes'),
    ...TRIM,
    ...COMMON,
  }),
  output: MADE_OUTPUT,
  effect: ['makes'],
  makes: 'file',
  story: storyOf('a sound', 'sounds'),
  undo: 'Stop it while it runs; delete the new files after. The originals are never changed.',
  run(call, ctx) {
    return makeEach(ctx, call, {
      fn: NAME,
      to: call.to,
      media: true,
      make: (making) => makeSound(making, call),
    })
  },
})
