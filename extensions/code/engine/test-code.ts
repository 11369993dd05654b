import { mkdirSync, mkdtempSync, realpathSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TestContext } from 'node:test'
import type { Caller } from '#packages/contracts'
import { inEngine, realHelpers } from '#packages/engine'
import { type TestAppOptions, testApp } from '#packages/engine/test-app.ts'
import { runHandle } from '#packages/functions'
import { codingHelpers, type HelperDriver } from '#packages/helpers'
import { find } from '#packages/os'
import { addProject } from './projects/projects.ts'
import { findSession, recOf } from './sessions/rows.ts'
import { startSession } from './sessions/start-session.ts'
import { settled } from './sessions/stop-session.ts'
import { entriesOf } from './sessions/thread.ts'
import type { CodeSession, StartGiven } from './types.ts'

// The app’s own git isn’t in a checkout.
process.env.TESSARY_GIT ??= find('git') ?? ''

/** Why tests that need it are left out here; false where it is. */
export const noGit = process.env.TESSARY_GIT ? false : 'there is no git'

interface TestCodeOptions extends TestAppOptions {
  caller?: Caller
}

/**
 * Code with one project, "shop", in a folder of its own. Its helper is the test’s, or the programs
 * that the home holds.
 */
export async function testCode(
  t: TestContext,
  driver?: HelperDriver,
  { caller = { origin: 'button', user: true }, drivers, ...options }: TestCodeOptions = {},
) {
  const scratch = realpathSync(mkdtempSync(join(tmpdir(), 'code-')))
  const folder = join(scratch, 'shop')
  const helpers = codingHelpers({
    home: options.home ?? scratch,
    drivers: { ...drivers, ...(driver ? { [driver.ID]: driver } : {}) },
    shell: { PATH: process.env.PATH, HOME: scratch },
  })
  const app = await testApp(t, join(import.meta.dirname, '..'), {
    codingHelpers: helpers,
    // An engine in memory asks no helper by itself who is ready.
    helpers: realHelpers(helpers),
    ...options,
  })
  t.after(() => rmSync(scratch, { recursive: true, force: true }))
  const { e } = app
  const here = <T>(work: () => T) => inEngine(e, work)
  mkdirSync(folder)
  const project = here(() => addProject(folder))

  return {
    ...app,
    here,
    project,
    /** Starts a session as a function does that is called for it. */
    start(request: string, more: Partial<StartGiven> = {}): Promise<CodeSession> {
      const helper = driver?.ID ?? 'claude-code'
      const model = driver?.MODELS[0]?.id ?? 'sonnet-5.5'
      const { id } = e.runs.start({
        app: 'code',
        function: 'code.change',
        origin: 'button',
        what: request,
      })
      const ctx = { run: runHandle(id, e), caller, refs: [] }
      const input = { project: project.id, request, helper, model, ...more }
      return here(() => startSession(input, ctx))
    },
    /** Once no session works any more: the session as it is then. */
    async over({ id }: Pick<CodeSession, 'id'>) {
      await here(() => settled())
      return here(() => recOf(id))
    },
    current: ({ id }: Pick<CodeSession, 'id'>) => here(() => findSession(id)),
    thread: ({ id }: Pick<CodeSession, 'id'>) => here(() => [...entriesOf(id)]),
  }
}

/** Looks until it is there. */
export async function until<Found>(look: () => Found | undefined | false): Promise<Found> {
  for (;;) {
    const value = look()
    if (value) return value
    await new Promise((resolve) => setTimeout(resolve, 5))
  }
}
