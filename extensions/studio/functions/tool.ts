import { z } from 'zod'
import { defineFunction, TASK_JOB } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { itemOf } from '../engine/library/item-of.ts'
import { nameOf } from '../engine/library/name-of.ts'
import { thingOf } from '../engine/library/thing-of.ts'
import { enqueue } from '../engine/queue/enqueue.ts'
import { toolRequest } from '../engine/tools/tool-request.ts'
import { TOOLS, type ToolName } from '../engine/tools/tools.ts'

const { computer, trash } = platformWords()

export const fn = defineFunction({
  name: 'studio.tool',
  tier: 'action',
  says: `A quick tool on a Library item, free on this ${computer}: stabilise, loop, speed, still, mute, crop, rotate, resize, compress, GIF, slow-mo`,
  input: z.object({
    tool: z.enum(Object.keys(TOOLS) as ToolName[]),
    item: z.string().min(1).describe('its id'),
    options: z
      .record(z.string(), z.unknown())
      .default({})
      .describe(
        'stabilise: level (light, medium, strong), zoom; loop: loop (seamless, bounce), repeat (1 to 3); speed: speed (0.25, 0.5, 2, 4); still: t in seconds, of a GIF frame; rotate: rotate (90, 180, 270), flip; crop: crop { x, y, w, h } as fractions; resize: size in pixels; compress: targetMB (10, 25, 50, 100); gif: gif { start, length, width, fps }; slow-mo: slow (1, 0.5, 0.25)',
      ),
    save_as: z.enum(['new', 'replace', 'stash']).default('new'),
  }),
  effect: ['changes'],
  story: {
    doing: ({ tool }) => TOOLS[tool].words,
    done: (_, { summary }) => summary ?? 'Done',
  },
  undo: `Trash the new item; with Replace, restore the old version from ${trash}.`,
  background: TASK_JOB,
  async run({ tool, item: reference, options, save_as: mode }, { run }) {
    const item = itemOf(reference)
    const { id: toolId, words } = TOOLS[tool]
    const payload = await toolRequest(item, { ...options, tool: toolId, mode })
    const job = enqueue('tool', item.id, { payload, run: run.id })
    const summary = `${words} “${nameOf(item)}”`
    run.step(summary)
    return { summary, open: thingOf(item).open, ...(job && { job: job.id }) }
  },
})
