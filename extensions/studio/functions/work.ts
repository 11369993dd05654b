import { z } from 'zod'
import { defineFunction, missing } from '#packages/contracts'
import { priceNote, workOf } from '../engine/making/work/work-of.ts'
import { studio } from '../engine/state/studio.ts'

export const fn = defineFunction({
  name: 'studio.work',
  tier: 'tool',
  says: 'A making job as a Work card shows it: the price, the model, each output at its size, progress, thumbnails as they land',
  input: z.object({
    run: z.string().optional().describe('the run of the call that sent it'),
    request: z.string().optional(),
  }),
  effect: ['reads'],
  story: {
    doing: () => 'Reading a making job',
    done: () => 'Read the job',
  },
  run({ run, request: id }) {
    const { requests } = studio()
    const [last] = run && !id ? requests.find('run = ?', [run], 'rowid desc', 1) : []
    const request = id ? requests.get(id) : last
    if (!request) throw missing('Studio has no job like that.')
    const card = workOf(request)
    return {
      summary: `${card.line}: ${card.state}`,
      open: card.open,
      data: { ...card, words: priceNote(card) },
    }
  },
})
