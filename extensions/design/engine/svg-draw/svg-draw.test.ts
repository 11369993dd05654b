import assert from 'node:assert/strict'
import { mkdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { type FakeStep, type FakeTurn, fakeHelper } from '#packages/helpers/src/fake.ts'
import { design } from '../store/design.ts'
import { dirOf } from '../store/folders.ts'
import { patch } from '../store/projects.ts'
import { versionsOf } from '../store/rows.ts'
import { lastAsk } from '../svg/asks.ts'
import { readSvg } from '../svg/design-file.ts'
import { layoutSvg, makeSvgDesign } from '../svg/layout.ts'
import { testDesign } from '../test-design.ts'
import { writeIn } from '../test-folder.ts'
import type { DrawWork } from '../types/drawing.ts'
import type { SvgOrder } from '../types/store.ts'
import { lookAtHelpers } from '../who/ready-helpers.ts'
import { vectorModels } from '../who/vector-models.ts'
import { dismiss } from './draw-again.ts'
import { drawSvg, stopSvg } from './draw-svg.ts'
import { endCutAsks } from './end-asks.ts'
import { ideasIn } from './ideas-in.ts'

const SVG = '<svg viewBox="0 0 8 8"><path d="M0 0h8v8z"/></svg>'
const image = (svg: string, cost?: number) =>
  Response.json({
    data: [{ b64_json: Buffer.from(svg).toString('base64') }],
    ...(cost !== undefined && { usage: { cost } }),
  })

interface Scene {
  /** What the vector model answers for an idea. */
  draws?(prompt: string, body: Record<string, unknown>): Response | Promise<Response>
  turns?: FakeTurn[]
}

/** An SVG design; `draw` asks for drawings by the vector model, or by the helper when it has turns. */
async function scene(t: TestContext, { draws = () => image(SVG, 0.1), turns }: Scene = {}) {
  const helper = turns && fakeHelper(turns)
  const app = await testDesign(t, {
    async fetch(_url, init) {
      const body = JSON.parse(String(init?.body))
      return draws(body.prompt, body)
    },
    drivers: helper ? { 'claude-code': helper.driver } : {},
  })
  const { here } = app
  const project = here(() => {
    const bakery = makeSvgDesign({ name: 'Bakery' })
    layoutSvg(bakery)
    return bakery
  })
  const now = () => here(() => design().projects.get(project.id) ?? project)
  if (helper) await here(lookAtHelpers)
  const vector = here(() => vectorModels()[0]?.id ?? '')
  const steps: string[] = []

  function draw(more: Partial<SvgOrder> = {}) {
    const work: DrawWork = helper
      ? { by: 'claude-code', model: 'opus' }
      : { by: 'builtin', model: vector }
    const step = (text: string) => steps.push(text)
    return here(() => drawSvg(now(), { request: 'A few marks', n: 4, work, step, ...more }))
  }
  const svgDesign = () => readSvg(here(() => dirOf(project)))
  const ask = () => here(() => lastAsk(project))
  return { ...app, project, now, draw, svgDesign, ask, steps }
}

const IDEAS =
  'Here are four ideas:\n1. **Moon**: a moon as bread\n2. Loaf — a round loaf\n\n- Oven: an open oven\nStar: a star of flour'

test('four drawings come side by side, and one that fails costs nothing', async (t) => {
  const { draw, svgDesign, ask, now, model, here, e } = await scene(t, {
    draws: (prompt) =>
      prompt.includes('star')
        ? Response.json({ error: { message: 'busy' } }, { status: 500 })
        : image(SVG, prompt.includes('oven') ? 0.2 : undefined),
  })
  model.script({ text: IDEAS })
  const { v, made } = await draw()
  assert.equal(v?.line, 'Drew 3: Moon, Loaf and Oven')
  assert.match(v?.said ?? '', / Star didn’t come: .* didn’t draw, and wasn’t charged\.$/)
  assert.deepEqual(
    made.map(({ file }) => file),
    ['moon.svg', 'loaf.svg', 'oven.svg'],
  )
  assert.equal(svgDesign().main, 'moon.svg')
  const price = ask()?.price ?? 0
  assert.deepEqual(
    ask()?.cands.map(({ usd, charged }) => [usd, charged]),
    [
      [price, true],
      [price, true],
      [0.2, true],
      [undefined, false],
    ],
  )
  const run = e.runs.get(ask()?.run ?? '')
  assert.equal(run?.state, 'worked')
  assert.deepEqual(Object.keys(run?.elsewhere ?? {}), ['OpenRouter'])

  const again = { ask: ask()?.id ?? '', candidate: 'c4' }
  await assert.rejects(draw({ again }), { status: 502 })
  assert.equal(ask()?.cands[3]?.tries?.length, 1)
  here(() => dismiss(now(), again.ask, 'c4'))
  assert.throws(() => here(() => dismiss(now(), again.ask, 'c1')), { status: 409 })
})

test('what a paid model drew isn’t booked on the plan that wrote its ideas', async (t) => {
  const { e, here, project, now } = await scene(t, {
    turns: [{ end: { text: 'Moon: a moon as bread\nLoaf: a round loaf' } }],
  })
  const vector = here(() => vectorModels()[0]?.id ?? '')
  const work: DrawWork = { by: 'builtin', model: vector }
  await here(() => drawSvg(now(), { request: 'A few marks', n: 2, work, step() {} }))
  const run = e.runs.get(here(() => lastAsk(project))?.run ?? '')
  const [ideas] = e.runs.children(run?.id ?? '')
  assert.deepEqual(
    [run, ideas].map((each) => [each?.elsewhere, each?.plan, each?.cost]),
    [
      [{ OpenRouter: 0.2 }, undefined, 0.2],
      [undefined, true, undefined],
    ],
  )
})

test('drawings that are made at once stay under the month’s limit together', async (t) => {
  const { draw, ask, model, e } = await scene(t, { draws: () => image(SVG) })
  model.script({ text: IDEAS })
  e.models.ledger.setLimit('openrouter', 0.2)
  await draw()
  const came = ask()?.cands.filter(({ state }) => state === 'done').length ?? 0
  assert.ok(came > 0 && came < 4, `${came} came`)
  assert.ok((e.runs.costOf(ask()?.run ?? '') ?? 0) <= 0.2)
})

test('a picture in place of an SVG is charged when the answer says so', async (t) => {
  const { draw, ask } = await scene(t, {
    draws: () =>
      Response.json({
        data: [{ b64_json: 'AAAA', media_type: 'image/png' }],
        usage: { cost: 0.3 },
      }),
  })
  await assert.rejects(draw({ n: 1 }), { message: /handed back a picture, not an SVG$/ })
  const { charged, usd } = ask()?.cands[0] ?? {}
  assert.deepEqual({ charged, usd }, { charged: true, usd: 0.3 })
  assert.equal(ask()?.state, 'failed')
})

test('what was paid is told also when the disk takes no drawing', async (t) => {
  const app = await scene(t, {
    draws() {
      const description = join(
        app.here(() => dirOf(app.project)),
        'design.json',
      )
      rmSync(description)
      mkdirSync(description)
      return image(SVG, 0.1)
    },
  })
  await assert.rejects(app.draw({ n: 1 }))
  const { charged, usd } = app.ask()?.cands[0] ?? {}
  assert.deepEqual({ charged, usd }, { charged: true, usd: 0.1 })
  assert.ok((app.e.runs.costOf(app.ask()?.run ?? '') ?? 0) < 0.11)
})

test('an ask stopped among its ideas has ended whole', async (t) => {
  const begun = Promise.withResolvers<void>()
  const waits = () => {
    begun.resolve()
    return new Promise(() => {})
  }
  const { draw, ask, here, project } = await scene(t, { turns: [{ steps: [waits] }] })
  const drawing = draw({ n: 2 })
  await begun.promise
  here(() => stopSvg(project.id))
  await assert.rejects(drawing, { status: 409 })
  const { state, ideas, cands = [] } = ask() ?? {}
  assert.deepEqual(
    [state, ideas?.state, ...cands.map(({ why }) => why)],
    ['stopped', 'failed', 'Stopped before it came', 'Stopped before it came'],
  )
})

const writes =
  (name: string, text = SVG): FakeStep =>
  ({ options }) =>
    writeIn(options.folder, name, text)
const says = (text: string): FakeTurn => ({ end: { text } })

test('a helper draws by hand on its plan, and is asked again when nothing came', async (t) => {
  const { draw, svgDesign, ask } = await scene(t, {
    turns: [says('Moon: a moon as bread'), says('Done.'), { steps: [writes('moon.svg')] }],
  })
  await draw({ n: 1 })
  const [moon] = svgDesign().variations
  assert.deepEqual(
    { who: moon?.who.split(' · ')[0], usd: moon?.usd, file: moon?.file },
    { who: 'Claude Code', usd: undefined, file: 'moon.svg' },
  )
  assert.equal(ask()?.cands[0]?.charged, false)
})

test('a Stop keeps what came as a version, and a quit does the same', async (t) => {
  let asked = 0
  const all = Promise.withResolvers<void>()
  const { draw, ask, here, project, now, svgDesign } = await scene(t, {
    async draws() {
      asked++
      if (asked === 1) return image(SVG, 0.1)
      if (asked === 3) all.resolve()
      return new Promise<Response>(() => {})
    },
  })
  const drawing = draw({ n: 3 })
  await all.promise
  // A quit in the middle: the next start finds the ask as it is now.
  await new Promise((done) => setTimeout(done, 50))
  assert.equal(ask()?.state, 'working')
  here(() => endCutAsks(now()))
  assert.deepEqual(
    { state: ask()?.state, versions: here(() => versionsOf(project.id)).length },
    { state: 'stopped', versions: 1 },
  )
  assert.equal(svgDesign().variations.length, 1)
  assert.match(
    here(() => versionsOf(project.id))[0]?.said ?? '',
    /Stopped before it came, and may have been charged\./,
  )
  here(() => stopSvg(project.id))
  drawing.catch(() => {})
})

test('only SVG designs are drawn so', async (t) => {
  const { draw, project, here } = await scene(t)
  here(() => patch(project.id, { kind: 'react' }))
  await assert.rejects(draw(), { message: 'Bakery isn’t an SVG design.' })
})

for (const [line, name, idea] of [
  ['1. **North needle** — a compass needle as an N', 'North needle', 'a compass needle as an N'],
  ['a plain loaf, seen from above', 'A plain loaf', 'a plain loaf, seen from above'],
] as const) {
  test(`an idea in “${line}”`, () => {
    assert.deepEqual(ideasIn(`Ideas:\n${line}`, 2), [{ name, idea }])
  })
}
