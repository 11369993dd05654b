import assert from 'node:assert/strict'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { type FunctionResult, TessaryError } from '#packages/contracts'
import { Clock } from '#packages/store'
import { putInBin, restoreProject } from '../bin/bin.ts'
import { design } from '../store/design.ts'
import { dirOf } from '../store/folders.ts'
import { patch } from '../store/projects.ts'
import { refsOf } from '../store/rows.ts'
import { testDesign } from '../test-design.ts'
import type { DesignProject } from '../types/project.ts'
import { beginImport, type ImportInput } from './begin-import.ts'
import { figmaJob } from './figma-job.ts'
import { importFile } from './import-file.ts'
import { importProgress } from './progress.ts'
import { sharpen } from './sharpen.ts'

const LINK = 'https://www.figma.com/design/Tea0000001/Tea?node-id=1-2'
const PICTURES = 'https://pictures.test/'

/** The head of a picture of 20 × 10 pixels. */
const PNG = Buffer.from('89504e470d0a1a0a0000000d49484452000000140000000a', 'hex')

/** A Figma file "Tea" of so many frames, and a clock that only waits move. */
async function tea(t: TestContext, { frames = 2, comments = () => [] as object[] } = {}) {
  const clock = { now: Date.now() }
  Clock.use({ now: () => clock.now })
  t.after(() => Clock.use(null))

  const asked: { name: string; at: number; input: Record<string, unknown> }[] = []
  /** Ids of frames that Figma makes no picture of. */
  const without = new Set<string>()
  /** What a test does while a picture comes. */
  const during: { picture?(id: string): void } = {}
  const { e, add, here } = await testDesign(t, {
    async sleep(ms) {
      clock.now += ms
    },
    async fetch(url) {
      during.picture?.(String(url).slice(PICTURES.length))
      return new Response(PNG)
    },
  })
  const answer = (name: string, data: (input: Record<string, unknown>) => unknown) =>
    add(
      name,
      (input): FunctionResult => {
        asked.push({ name, at: clock.now, input })
        return { summary: 'Read', data: data(input) }
      },
      { tier: 'read', effect: ['reads'] },
    )
  const ids = Array.from({ length: frames }, (_, n) => `1:${n + 1}`)
  const box = (n: number) => ({ x: n * 500, y: 0, w: 400.4, h: 300 })
  answer('figma.file', () => ({
    name: 'Tea',
    at: 1,
    pages: [
      {
        id: '0:1',
        name: 'Shop',
        frames: ids.map((id, n) => ({ id, name: `Frame ${n + 1}`, ...box(n) })),
      },
      { id: '0:2', name: 'Ideas', frames: [] },
    ],
  }))
  answer('figma.comments', comments)
  answer('figma.frames', ({ frames: nodes }) => ({
    calls: 1,
    frames: (nodes as string[]).map((id) => ({
      id,
      url: without.has(id) ? null : `${PICTURES}${id}`,
    })),
  }))

  return {
    e,
    asked,
    without,
    during,
    here,
    begin(input: Partial<ImportInput> = {}) {
      const run = e.runs.start({
        app: 'design',
        function: 'design.import_figma',
        origin: 'button',
        what: 'Bringing in a file',
      }).id
      return { run, project: here(() => beginImport({ link: LINK, ...input }, run)) }
    },
    now: (id: string) => here(() => design().projects.get(id)) as DesignProject,
    rows: (id: string) => here(() => refsOf(id)),
    /** Without the lines of the calls themselves. */
    said: (run: string) =>
      e.runs
        .stepsOf(run)
        .map(({ text }) => text)
        .filter((text) => !text.startsWith('Did ')),
  }
}

test('every frame comes in with its picture, at Figma’s pace', async (t) => {
  const comment = { by: 'Ada', at: 5, resolved: false }
  const figma = await tea(t, {
    frames: 61,
    comments: () => [
      { ...comment, id: 'a', text: 'On a frame', node: '1:2', dx: 10.4, dy: 20 },
      { ...comment, id: 'b', text: 'On the canvas', x: 1010, y: 5 },
      { ...comment, id: 'c', text: 'In a layer', node: '7:7' },
      { ...comment, id: 'd', text: 'Settled', node: '1:2', resolved: true },
    ],
  })
  figma.without.add('1:3')
  const { run, project } = figma.begin()
  const card = await figma.here(() => importFile(project.id, run))

  assert.equal(card.state, 'partial')
  assert.equal(
    card.summary,
    'Brought in 60 frames from Tea, 2 comments, one without a picture · 4 Figma reads',
  )
  const [first, second] = figma.asked.filter(({ name }) => name === 'figma.frames')
  assert.ok(first && second && second.at - first.at >= 2000)
  assert.deepEqual(figma.said(run), [
    'Placed 61 frames on the Canvas, by Figma page (one page)',
    '1 of the file’s comments aren’t on a frame brought in',
    'Saved 60 of 61 pictures; 1 didn’t come',
    '4 Figma reads this time: the file, the comments, 2 for the pictures',
  ])

  const { name, dir } = figma.now(project.id)
  assert.deepEqual({ name, dir }, { name: 'Tea', dir: 'Tea' })
  const [one, two, three] = figma.rows(project.id)
  assert.ok(one && two && three)
  assert.deepEqual(
    readFileSync(
      join(
        figma.here(() => dirOf({ dir })),
        one.file,
      ),
    ),
    PNG,
  )
  assert.deepEqual(
    { w: one.w, rev: one.rev, pending: one.pending, link: one.figma?.link },
    {
      w: 400,
      rev: 1,
      pending: undefined,
      link: 'https://www.figma.com/design/Tea0000001/Frame-1?node-id=1-1',
    },
  )
  assert.deepEqual(two.comments, [{ id: 'a', text: 'On a frame', by: 'Ada', at: 5, x: 10, y: 20 }])
  assert.deepEqual(three.comments, [
    { id: 'b', text: 'On the canvas', by: 'Ada', at: 5, x: 10, y: 5 },
  ])
  assert.equal(three.missing, 'Figma sent no picture of this frame.')

  figma.without.clear()
  const again = figma.begin({ project: project.id, again: true })
  const better = await figma.here(() => importFile(project.id, again.run))
  assert.equal(better.summary, 'Brought in 61 frames from Tea, 2 comments · 5 Figma reads')
  assert.deepEqual(figma.said(again.run), [
    'Saved 61 of 61 pictures',
    '1 Figma read this time: one for the pictures',
  ])
})

test('a Stop leaves the rest for once more', async (t) => {
  const figma = await tea(t, { frames: 20 })
  const { run, project } = figma.begin()
  figma.during.picture = () => figma.e.runs.stop(run)
  await figma.here(() => figmaJob({ project: project.id }, { run }))

  const pending = () => figma.rows(project.id).filter((row) => row.pending).length
  const stopped = figma.now(project.id).figma
  assert.ok(stopped)
  assert.equal(
    importProgress(stopped).line,
    `Couldn’t get the frames’ pictures: Stopped. ${20 - pending()} of 20 frames are in.`,
  )
  assert.ok(pending() >= 14)
  assert.equal(figma.e.runs.get(run)?.state, 'stopped')

  figma.during.picture = undefined
  const again = figma.begin({ project: project.id, again: true })
  await figma.here(() => figmaJob({ project: project.id }, { run: again.run }))
  assert.equal(pending(), 0)
  assert.equal(figma.e.runs.get(again.run)?.state, 'worked')
  assert.equal(figma.asked.filter(({ name }) => name === 'figma.file').length, 1)
})

for (const [why, status, line] of [
  ['a refusal', 403, 'one frame from Tea · 3 Figma reads · comments not read: No.'],
  ['a plea to slow down', 429, 'Couldn’t read the comments: No.'],
] as const) {
  test(`comments that meet ${why}`, async (t) => {
    const figma = await tea(t, {
      frames: 1,
      comments() {
        throw new TessaryError('No.', { status })
      },
    })
    const { run, project } = figma.begin()
    await figma.here(() => figmaJob({ project: project.id }, { run }))
    const state = figma.now(project.id).figma
    assert.equal(state && importProgress(state).line, line)
  })
}

test('a design takes one import at a time, and an old one can’t write into a new one', async (t) => {
  const figma = await tea(t)
  const { run, project } = figma.begin()
  assert.throws(() => figma.begin({ project: project.id }), {
    line: 'A Figma file is still coming in.',
    status: 409,
  })
  figma.during.picture = () => {
    figma.during.picture = undefined
    figma.e.runs.stop(run)
    figma.begin({ project: project.id, link: 'Other000001' })
  }
  await assert.rejects(figma.here(() => importFile(project.id, run)))
  const { key, step, done } = figma.now(project.id).figma ?? {}
  assert.deepEqual({ key, step, done }, { key: 'Other000001', step: 'file', done: 0 })
})

test('a design that was binned under its import takes the rest once it is back', async (t) => {
  const figma = await tea(t)
  const { run, project } = figma.begin()
  figma.during.picture = () => {
    figma.here(() => putInBin(project))
  }
  await figma.here(() => figmaJob({ project: project.id }, { run }))
  const state = figma.here(() => restoreProject(project.id)).figma
  assert.equal(
    state && importProgress(state).line,
    'Couldn’t get the frames’ pictures: The design was in the bin. 0 of 2 frames are in.',
  )
  figma.during.picture = undefined
  const again = figma.begin({ project: project.id, again: true })
  const { summary } = await figma.here(() => importFile(project.id, again.run))
  assert.match(summary ?? '', /^Brought in 2 frames from Tea/)
})

test('an import that a restart cut says so, and its job does no more', async (t) => {
  const figma = await tea(t)
  const { run, project } = figma.begin()
  figma.e.runs.interrupt(run)
  await figma.here(() => figmaJob({ project: project.id }, { run }))
  const state = figma.now(project.id).figma
  assert.equal(
    state && importProgress(state).line,
    'Couldn’t read the file: The Tessary closed while it was coming in.',
  )
  assert.equal(figma.asked.length, 0)
})

test('a draw at work keeps its folder where it is', async (t) => {
  const figma = await tea(t)
  const { run, project } = figma.begin()
  const drawing = {
    what: '',
    scope: { kind: 'project' as const },
    screens: [],
    steps: [],
    started: 1,
    secs: 1,
    by: '',
  }
  figma.here(() => patch(project.id, { drawing }))
  await figma.here(() => importFile(project.id, run))
  const { name, dir } = figma.now(project.id)
  assert.deepEqual({ name, dir }, { name: 'Tea', dir: 'From Figma' })
})

test('a frame gets sharper once, and not while its file comes in', async (t) => {
  const figma = await tea(t)
  const { run, project } = figma.begin()
  await figma.here(() => importFile(project.id, run))
  const [row] = figma.rows(project.id)
  assert.ok(row)
  const sharpened = () => figma.here(() => sharpen(project.id, row.id))
  const [first, second] = await Promise.all([sharpened(), sharpened()])
  assert.deepEqual(first, { ...row, file: `refs/${row.id}@2x.png`, sharp: true, rev: 2 })
  assert.deepEqual(second, first)

  figma.begin({ project: project.id })
  assert.deepEqual(await sharpened(), first)
})
