import assert from 'node:assert/strict'
import { test } from 'node:test'
import { snapshot } from './folder/sources.ts'
import { changedFrom } from './git/commit.ts'
import { head } from './git/git.ts'
import { startDrawing, stopDrawing } from './life/drawing.ts'
import { goBack, undo } from './life/go-back.ts'
import { makeDesign } from './life/layout.ts'
import { drawOptions, pickOption } from './life/options.ts'
import { sync } from './life/sync.ts'
import { addVersion } from './life/versions.ts'
import { design } from './store/design.ts'
import { dirOf } from './store/folders.ts'
import { versionsOf } from './store/rows.ts'
import { noGit, testDesign } from './test-design.ts'
import { testDrawer } from './test-drawer.ts'
import { writeIn } from './test-folder.ts'
import type { DrawAsk } from './types/drawing.ts'
import type { DesignProject } from './types/project.ts'

/*
 * Whatever changes a design by the person’s hand keeps one promise: it refuses while the design is
 * being drawn, ends as one commit with its version, refuses when nothing would change, and leaves
 * the files alone whenever it refuses.
 */

interface Change {
  what: string
  /** What the design needs first. */
  before?(project: DesignProject): unknown
  change(project: DesignProject): unknown
  /** Its refusal when it is asked for again; none where it then changes something else. */
  again?: string
}

/** Each is made to a design of its own: “Shop”, with two versions of its Home screen. */
const CHANGES: Change[] = [
  {
    what: 'going back',
    change: (project) => goBack(project, 1),
    again: 'Shop is v1 already.',
  },
  { what: 'undo', change: undo },
  {
    what: 'picking an option',
    before(project) {
      testDrawer().plays(home('red'), home('blue'))
      return drawOptions(project, ASK, { by: 'codex', model: 'gpt-6' }, 2)
    },
    change: (project) => pickOption(project, firstOption(project)),
    again: 'That option isn’t here.',
  },
]

const ASK: DrawAsk = { scope: { kind: 'project' }, request: 'a shop' }
const HOME = 'src/screens/Home.tsx'
const home = (text: string) => ({ files: { [HOME]: text } })

function firstOption({ id }: DesignProject) {
  return design().projects.get(id)?.options?.options[0]?.id ?? ''
}

/** The design that every change is made to. */
function makeShop() {
  const project = makeDesign({ name: 'Shop' })
  for (const text of ['one', 'two']) {
    writeIn(dirOf(project), HOME, text)
    sync(project, { ours: 'all' })
    addVersion(project, { files: [HOME], by: 'you', line: `Made it ${text}` })
  }
  return project
}

for (const { what, before: prepare, change, again } of CHANGES) {
  test(`${what} is one version, or leaves the design alone`, { skip: noGit }, async (t) => {
    const { here } = await testDesign(t)
    const project = here(makeShop)
    await here(async () => prepare?.(project))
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
