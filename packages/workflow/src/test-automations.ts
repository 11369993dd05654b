import type { TestContext } from 'node:test'
import { z } from 'zod'
import { type TestAppOptions, testApp } from '#packages/engine/test-app.ts'
import type { RunProgramOptions } from './types.ts'

/** What the functions of these tests take. */
export const input = z.object({ n: z.unknown() })

/** An engine whose automations can read, send, and wait: `notes.wait` answers once it is released. */
export async function testAutomations(t: TestContext, options: TestAppOptions = {}) {
  const app = await testApp(t, undefined, options)
  const { e, add } = app
  const sent: unknown[] = []
  const gate = Promise.withResolvers<void>()
  const reached = Promise.withResolvers<void>()

  add('notes.read', ({ n }) => ({ summary: `Read ${n}`, data: { n } }), {
    input,
    effect: ['reads'],
    says: 'Read a note.',
  })
  add('notes.send', ({ n }) => void sent.push(n), { input, effect: ['changes'] })
  add(
    'notes.wait',
    async ({ n }) => {
      reached.resolve()
      await gate.promise
      return { data: { n } }
    },
    { input, effect: ['reads'], says: 'Wait for a note' },
  )

  return {
    ...app,
    /** What was sent, in order. */
    sent,
    release: gate.resolve,
    /** Until `notes.wait` was called. */
    waits: reached.promise,
    run: (program: string, more: Partial<RunProgramOptions> = {}) =>
      e.workflow.runProgram(program, { caller: { space: 's', automation: 't' }, ...more }),
  }
}
