import { z } from 'zod'
import { defineFunction, TASK_JOB } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { itemOf } from '../engine/library/item-of.ts'
import { nameOf } from '../engine/library/name-of.ts'
import { thingOf } from '../engine/library/thing-of.ts'
import { enqueue } from '../engine/queue/enqueue.ts'
import { editRequest } from '../engine/tools/edit-request.ts'

const { trash } = platformWords()

export const fn = defineFunction({
  name: 'studio.edit',
  tier: 'action',
  says: 'Save an edit of a Library video: the parts that stay, turned, mirrored, without sound, steadied, in other colours, all in one go',
  input: z.object({
    item: z.string().min(1).describe('the video’s id'),
    edits: z
      .record(z.string(), z.unknown())
      .describe(
        'parts that stay, each { start, end } in seconds; rotate (90, 180, 270), flip, mute; stabilise (light, medium, strong), zoom; adjust { brightness, exposure, contrast, saturation, shadows, highlights, vibrance, warmth, tint, sharpness } from -1 to 1',
      ),
    save_as: z.enum(['new', 'replace', 'stash']).default('new'),
  }),
  effect: ['changes'],
  story: {
    doing: () => 'Saving an edit',
    done: (_, { summary }) => summary ?? 'Done',
  },
  undo: `Trash the new item; with Replace, restore the old version from ${trash}.`,
  background: TASK_JOB,
  run({ item: reference, edits, save_as: mode }, { run }) {
    const item = itemOf(reference)
    const { parts: segments, stabilise: stabilize, zoom: stabilizeZoom, ...more } = edits
    const { rotate, flip, mute, adjust } = more
    const looks = { rotate, flip, mute, stabilize, stabilizeZoom, adjust }
    const payload = editRequest(item, { segments, ...looks, mode })
    const job = enqueue('edit', item.id, { payload, run: run.id })
    const summary = `Saving an edit of “${nameOf(item)}”`
    run.step(summary)
    return { summary, open: thingOf(item).open, ...(job && { job: job.id }) }
  },
})
