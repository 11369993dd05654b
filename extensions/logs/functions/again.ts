import { z } from 'zod'
import { type Card, defineFunction } from '#packages/contracts'
import { again } from '../engine/again.ts'
import { logs } from '../engine/bound.ts'

export const fn = defineFunction({
  name: 'logs.again',
  tier: 'action',
  says: 'Run the same call again, through the app that did it',
  input: z.object({ run: z.string() }),
  effect: ['runs'],
  story: {
    doing({ run }) {
      const what = logs().e.runs.get(run)?.what
      return what ? `Again: ${what}` : 'Doing it again'
    },
    done: (_, { summary }) => summary || 'Done again',
  },
  async run({ run: id }, { caller, run: own }) {
    const card = await again(id, caller, own.id)
    const summary = `Done again: ${howItWent(card)}`
    // A read on its own leaves no run that could be opened.
    const run = logs().e.runs.get(card.run)?.id
    return run ? { summary, data: { run }, open: `#/logs/run/${run}` } : { summary }
  },
})

function howItWent({ state, summary, error, task, job }: Card): string {
  if (state === 'failed') return `it failed again: ${error?.line ?? summary}`
  if (state === 'needs_you') return 'it waits for you'
  return task || job ? 'it’s working' : 'it worked'
}
