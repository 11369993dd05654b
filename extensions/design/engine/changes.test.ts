import assert from 'node:assert/strict'
import { test } from 'node:test'
import { snapshot } from './folder/sources.ts'
import { changedFrom } from './git/commit.ts'
import { head } from './git/git.ts'
import { startDrawing, stopDrawing } from './life/drawing.ts'
import { goBack, undo } from './life/go-back.ts'
import { makeDesign } from './life/layout.ts'
import { drawOptions, pickOption } from './life/options.ts'
import { request } from './life/request.ts'
import { design } from './store/design.ts'
import { dirOf } from './store/folders.ts'
import { versionsOf } from './store/rows.ts'
import { noGit, testDesign } from './test-design.ts'
import { testDrawer } from './test-drawer.ts'
import type { DrawAsk, DrawWork } from './types/drawing.ts'
import type { DesignProject } from './types/project.ts'

/*
 * Whatever changes a design by the person’s hand keeps one promise: it refuses while the design is
 * being drawn, ends as one commit with its version, refuses when nothing would change, and leaves
 * the files alone whenever it refuses.
 */

interface Change {
  what: string
  change(project: DesignProject): unknown
  /** Its refusal when it is asked for again; none where it then changes something else. */
  again?: string
}

/** Each is made to the same design: “Shop” with two versions of its Home screen, and two options. */
const CHANGES: Change[] = [
  {
    what: 'going back',
    change: (project) => goBack(project, 1),
    again: 'Shop is v1 already.',
  },
  { what: 'undo', change: undo },
  {
    what: 'picking an option',
    change: ({ id }) => {
      const project = design().projects.get(id)
      return project && pickOption(project, project.options?.options[0]?.id ?? '')
    },
    again: 'That option isn’t here.',
  },
]

const ASK: DrawAsk = { scope: { kind: 'project' }, request: 'a shop' }
const WORK: DrawWork = { by: 'codex', model: 'gpt-6' }
const home = (text: string) => ({ files: { 'src/screens/Home.tsx': text } })

for (const { what, change, again } of CHANGES) {
  test(`${what} is one version, or leaves the design alone`, { skip: noGit }, async (t) => {
    const { here } = await testDesign(t)
    const drawer = testDrawer()
    const project = here(() => makeDesign({ name: 'Shop' }))
    drawer.plays(home('one'), home('two'), home('red'), home('blue'))
    await here(async () => {
      await request(project, ASK, WORK)
      await request(project, ASK, WORK)
      await drawOptions(project, ASK, WORK, 2)
    })
    const dir = here(() => dirOf(project))
    const state = () => ({
      files: snapshot(dir),
      last: head(dir),
      uncommitted: changedFrom(dir),
      versions: here(() => versionsOf(project.id)),
    })
    const attempt = () => here(async () => change(project))

    const before = state()
    here(() => startDrawing(project, ASK, 'Codex on your plan'))
    await assert.rejects(attempt(), { status: 409, message: /^Shop is being drawn\. / })
    assert.deepEqual(state(), before)
    here(() => stopDrawing(project.id))

    await attempt()
    const after = state()
    assert.deepEqual(after.uncommitted, [])
    assert.deepEqual(after.versions.slice(0, -1), before.versions)
    assert.equal(after.versions.at(-1)?.sha, after.last)
    assert.notEqual(after.last, before.last)

    if (again === undefined) return
    await assert.rejects(attempt(), { message: again })
    assert.deepEqual(state(), after)
  })
}
