import { z } from 'zod'
import { defineFunction, upperFirst } from '#packages/contracts'
import { PACES, setMode, setPaused } from '../engine/queue/policy.ts'
import { processingState } from '../engine/queue/processing-state.ts'
import { retryFailed } from '../engine/queue/queued.ts'

export const fn = defineFunction({
  name: 'studio.background',
  tier: 'action',
  says: 'How fast Studio reads new files in and prepares them: see how far it is, set its pace, pause it, or try again what failed',
  input: z.object({
    action: z.enum(['status', 'retry', 'pause', 'resume', ...PACES]).default('status'),
  }),
  effect: ['reads', 'changes'],
  story: {
    doing: ({ action }) =>
      action === 'status' ? 'Looking at Studio’s work' : 'Changing Studio’s pace',
    done: (_, { summary }) => summary ?? 'Done',
  },
  async run({ action }) {
    if (action === 'retry') {
      const retried = retryFailed()
      const { mode, paused } = await processingState()
      const summary = retried > 0 ? `Starting ${retried} again` : 'Nothing had failed'
      return { summary, data: { mode, paused, retried } }
    }
    if (action === 'pause' || action === 'resume') setPaused(action === 'pause')
    else if (action !== 'status') setMode(action)

    const { mode, paused, heldBy, running, queued, left, etaSeconds } = await processingState()
    const working = sumCounts(running)
    const waiting = sumCounts(queued)
    const work = `${working ? `${working} working, ` : ''}${waiting || 'nothing'} waiting`
    return {
      summary: `${paused ? 'Paused' : upperFirst(mode)}: ${work}`,
      data: { mode, paused, heldBy, running, queued, left, etaSeconds },
    }
  },
})

function sumCounts(counts: Record<string, number>): number {
  return Object.values(counts).reduce((sum, count) => sum + count, 0)
}
