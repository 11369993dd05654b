import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import type { Caller } from '#packages/contracts'
import { MODEL } from '#packages/engine/test-app.ts'
import { readDesign } from '../folder/design-file.ts'
import { startDrawing } from '../life/drawing.ts'
import { makeDesign } from '../life/layout.ts'
import { design } from '../store/design.ts'
import { dirOf } from '../store/folders.ts'
import { hooks } from '../store/hooks.ts'
import { makeSvgDesign } from '../svg/layout.ts'
import { testDesign } from '../test-design.ts'
import { testDrawer } from '../test-drawer.ts'
import { testFolder } from '../test-folder.ts'
import type { SvgOrder } from '../types/store.ts'
import { drawPrice } from './draw-price.ts'
import { titleOf } from './start-task.ts'
import { drawingsIn, TASK_INPUT } from './task-input.ts'

const AGENT: Caller = { origin: 'chat', chat: 'c1' }

async function scene(t: TestContext) {
  const app = await testDesign(t)
  const { e, here } = app
  const drawer = testDrawer()
  const svgs: SvgOrder[] = []
  hooks.drawSvg = async (_, order) => {
    svgs.push(order)
    return { made: [], usd: 0 }
  }
  return {
    ...app,
    drawer,
    svgs,
    ask: (input: object) => e.dispatch('design.task', { by: { model: MODEL }, ...input }, AGENT),
    /** The design that a card is about. */
    made(data: unknown) {
      const { project } = data as { project: string }
      const row = here(() => design().projects.get(project))
      assert.ok(row)
      return row
    },
  }
}

test('a task makes a design, answers at once, and its run ends with it', async (t) => {
  const { ask, drawer, e, ended, here, made } = await scene(t)
  const site = testFolder(t)
  const HOME = 'src/screens/Home.tsx'
  drawer.plays({ files: { [HOME]: 'export default () => <h1>Tea</h1>' }, usd: 0.1 })
  const goal = 'a tea shop app for the iPhone'
  const card = await ask({ goal, about: { folder: site }, project: 'none such' })
  const project = made(card.data)
  const words = project && e.models.library.run(MODEL)?.name
  assert.equal(
    card.summary,
    `Design is working on “${goal}” in Tea shop app for the iPhone, drawn by ${words} · paid`,
  )
  assert.equal(e.tasks.get(card.task ?? '')?.title, 'A tea shop app for the iPhone')
  assert.partialDeepStrictEqual(project, {
    about: { kind: 'about', folder: site },
    model: MODEL,
    madeFor: { app: 'chat', label: 'Made for Chat' },
  })
  assert.deepEqual(
    here(() => readDesign(dirOf(project)).targets),
    ['phone-app'],
  )
  assert.equal((await ended(card.run))?.state, 'worked')
  assert.equal(e.tasks.get(card.task ?? '')?.state, 'done')

  await ask({ goal: 'more', project: project.id, targets: ['phone', 'website'] })
  assert.deepEqual(drawer.asked.at(-1)?.ask.add, ['desktop'])
})

test('an SVG request draws as many as its words say, into a design of its own', async (t) => {
  const { ask, ended, here, made, svgs } = await scene(t)
  const first = await ask({ goal: 'a logo for a tea shop', count: 3 })
  const mark = made(first.data)
  assert.equal(mark.kind, 'svg')
  assert.match(first.summary, /^Design is drawing 3 SVGs at once, each its own idea, for “a logo/)
  await ended(first.run)
  const more = await ask({ goal: 'two more like it', project: mark.name, count: 5, from: 'one' })
  await ended(more.run)
  assert.deepEqual(
    svgs.map(({ n, from }) => ({ n, from })),
    [
      { n: 3, from: undefined },
      { n: 2, from: 'one' },
    ],
  )
  const shop = here(() => makeDesign({ name: 'Shop' }))
  await assert.rejects(ask({ goal: 'a logo', project: shop.id, kind: 'svg' }), {
    status: 409,
    message: 'Shop is a design of screens, not an SVG design.',
  })
})

test('a design that is being drawn is left alone', async (t) => {
  const { ask, e, here } = await scene(t)
  const scope = { kind: 'project' } as const
  for (const make of [makeDesign, makeSvgDesign]) {
    const project = here(() => startDrawing(make({ name: 'Shop' }), { scope, request: 'x' }, 'W'))
    await assert.rejects(ask({ goal: 'x', project: project.id, about: { line: 'new' } }), {
      status: 409,
      message: 'Shop is being drawn already. Ask again once it’s ready.',
    })
    assert.deepEqual(here(() => design().projects.get(project.id))?.about, { kind: 'new' })
  }
  assert.deepEqual(e.tasks.open(), [])
})

for (const [input, count] of [
  [{}, 1],
  [{ variations: 3 }, 3],
  [{ kind: 'svg' }, 4],
  [{ count: 6, goal: 'a couple of logos' }, 2],
  [{ again: { ask: 'a', candidate: 'b' }, count: 6 }, 1],
] as const) {
  test(`${JSON.stringify(input)} is priced as ${count}`, () => {
    assert.equal(drawingsIn(TASK_INPUT.parse({ goal: 'x', ...input })), count)
  })
}

test('nobody to draw has no price, and a long goal a short title', async (t) => {
  const { here } = await testDesign(t)
  assert.equal(
    here(() => drawPrice({ model: 'none such' })),
    null,
  )
  const goal = `${'word '.repeat(11)}andagain and more`
  assert.equal(titleOf(goal), `${'word '.repeat(11).trim()}…`)
})
