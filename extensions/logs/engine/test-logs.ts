import { join } from 'node:path'
import type { TestContext } from 'node:test'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import type { NewRun } from '#packages/runs'
import { Clock } from '#packages/store'

/** A Wednesday noon, by the local clock. */
export const NOON = new Date(2026, 2, 11, 12).getTime()
export const HOUR = 3_600_000

/** Logs at that noon, in memory. `run` keeps a run that started then and worked for a minute. */
export async function testLogs(t: TestContext) {
  const clock = { now: NOON }
  Clock.use({ now: () => clock.now })
  t.after(() => Clock.use(null))
  const app = await testApp(t, join(import.meta.dirname, '..'))
  const { e } = app

  return {
    ...app,
    clock,
    run({ started = NOON, ...more }: Partial<NewRun> = {}) {
      const ended = started + 60_000
      const usual = { app: 'lab', function: 'lab.make_chart', origin: 'chat', what: 'Drawing' }
      return e.runs.start({ ...usual, state: 'worked', started, ended, ...more } as NewRun).id
    },
    /** Work as the app’s own code does it. */
    within: <T>(work: () => T) => inEngine(e, work),
    /** Calls a function as an agent does, and gives its card. */
    call: (name: string, input = {}) => e.dispatch(name, input, { origin: 'chat' }),
  }
}
