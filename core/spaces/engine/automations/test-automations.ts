import { join } from 'node:path'
import type { TestContext } from 'node:test'
import { inEngine } from '#packages/engine'
import { type TestAppOptions, testApp } from '#packages/engine/test-app.ts'
import { PROGRAM } from '#packages/programs'
import type { Space } from '#packages/spaces'
import { Clock } from '#packages/store'
import { spaces } from '../bound.ts'
import { runsOf } from '../runs/view.ts'
import { approve } from './by-person.ts'
import { makeAutomation } from './make.ts'

const HOUR = 3_600_000

/** Spaces with one space, Garden, in an engine whose clock the test moves on. */
export async function startSpaces(t: TestContext, options: TestAppOptions = {}) {
  let now = new Date(2026, 2, 2, 9).getTime()
  Clock.use({ now: () => now })
  t.after(() => Clock.use(null))
  const app = await testApp(t, join(import.meta.dirname, '../..'), options)
  const { e } = app
  const within = <Answer>(work: () => Answer) => inEngine(e, work)
  const garden: Space = { id: 'sp-1', name: 'Garden', topic: '', seed: 's', made: now, last: now }
  within(() => spaces().files.spaces.put(garden))
  const notices: string[] = []
  e.hooks.inbox = {
    raise: () => '',
    clear() {},
    notify: ({ line }) => ({ id: `n-${notices.push(line)}`, open: '#/notifications' }),
  }

  return {
    ...app,
    within,
    told: notices,
    space: garden.id,

    /** An automation with this program; answers its name. */
    automate(program: string, { approved = true } = {}): string {
      const { name, ...record } = within(() => makeAutomation(garden.id, { want: 'Tea' }))
      within(() => {
        spaces()
          .files.automations.home({ name, ...record })
          .writeBytes(PROGRAM, program)
        if (approved) approve(garden.id, name)
      })
      return name
    },

    /** The time goes on, by an hour unless told otherwise, and what is due is done to its end. */
    async later(ms = HOUR): Promise<void> {
      now += ms
      await e.jobs.tick()
      while (e.jobs.due().length < e.jobs.ofApp('spaces', { state: ['due', 'running'] }).length) {
        await new Promise(setImmediate)
      }
    },

    /** Why each run began, the latest first. */
    starts: (name: string) =>
      within(() => runsOf(garden.id, name).runs.map(({ start, state }) => `${state} ${start}`)),
  }
}
