import { z } from 'zod'
import { defineFunction, type FunctionDef, type JobView, TessaryError } from '#packages/contracts'
import type { Background } from './types.ts'

const input = z.object({ job: z.string().min(1) })

/** The agents’ way to peek at a background job and to stop it. */
export function jobFunctions(background: Background): FunctionDef[] {
  function read(job: string): JobView {
    const view = background.read(job)
    if (view) return view
    throw new TessaryError(`No background job ${job}.`, {
      fix: 'Use the job a call in the background gave back.',
      status: 404,
    })
  }

  return [
    defineFunction({
      name: 'jobs.read',
      tier: 'read',
      says: 'Peek at a background job: its state, time, steps and lines so far, and its result once ended',
      input,
      effect: ['reads'],
      story: {
        doing: ({ job }) => `Looking at ${job}`,
        done: (_, { summary }) => summary || 'Looked',
      },
      run({ job }) {
        const view = read(job)
        return { summary: standing(view), data: view }
      },
    }),
    defineFunction({
      name: 'jobs.send_stop',
      tier: 'action',
      says: 'Stop a background job through its own stop (a line’s ⌃C, a task’s Stop); you are told when it has ended',
      input,
      effect: ['changes'],
      story: {
        doing: ({ job }) => `Stopping ${job}`,
        done: (_, { summary }) => summary || 'Stop sent',
      },
      async run({ job }) {
        const { words } = read(job)
        const stopped = await background.stop(job)
        const summary = stopped
          ? `Stop sent to ${words}; you are told when it has ended`
          : `It had ended already: ${standing(read(job))}`
        return { summary, data: { job, stopped } }
      },
    }),
  ]
}

/** How the job stands, in one line. */
function standing({ ended, state, words, secs, lines }: JobView): string {
  if (ended) return ended
  if (state !== 'working' && state !== 'waiting') return `Ended (${state}) · ${words} · ${secs} s`
  const stateWords = state === 'working' ? 'Running' : 'Waiting for the person'
  const nothing = lines ? '' : ' · nothing to show until it ends'
  return `${stateWords} · ${words} · ${secs} s${nothing}`
}
