import { z } from 'zod'
import { defineFunction, missing } from '#packages/contracts'
import { detail } from '../engine/detail.ts'

export const fn = defineFunction({
  name: 'logs.run',
  tier: 'read',
  says: 'One run: steps, model, time, cost, what went wrong',
  input: z.object({ run: z.string() }),
  effect: ['reads'],
  story: { doing: () => 'Opening a run in Logs', done: () => 'Opened a run in Logs' },
  run({ run: id }) {
    const data = detail(id)
    if (!data) throw missing('That run isn’t in Logs.')
    const { run, failure } = data
    const went = failure ? `failed. ${failure.line}` : `${run.result}.`
    return { summary: [`${run.what}: ${went}`, failure?.fix].filter(Boolean).join(' '), data }
  },
})
