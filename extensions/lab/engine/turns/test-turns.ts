import { rmSync } from 'node:fs'
import type { TestContext } from 'node:test'
import { type TestAppOptions, testApp } from '#packages/engine/test-app.ts'
import { find } from '#packages/os'
import { useLab } from '../state/lab.ts'

process.env.TESSARY_GIT ??= find('git') ?? ''

/** The Lab on a home, which goes with the test, and runs for its turns. */
export async function startLab(t: TestContext, home: string, options: TestAppOptions = {}) {
  const app = await testApp(t, 'extensions/lab', {
    home,
    prepare: () => useLab({ install: false, loginPath: () => process.env.PATH ?? '' }),
    ...options,
  })
  // After the engine’s own end, which still writes there.
  t.after(() => rmSync(home, { recursive: true, force: true }))
  const { e } = app
  const newRun = () =>
    e.runs.start({ app: 'lab', function: 'lab.task', origin: 'button', what: 'A turn' }).id
  return { ...app, newRun }
}
