import assert from 'node:assert/strict'
import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import type { OpenFont, Run } from '#packages/contracts'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { apiServer } from '../../../../tests/fakes/api-server.ts'
import { fontShelf, fontsOf, handleFonts } from './fonts.ts'

const FONT = 'f'.repeat(150_000)
const LICENCE = 'Free'

/** A Settings whose only open font comes from a server of the test’s own. */
async function shelfOf(t: TestContext) {
  const server = await apiServer(t)
  const sent = { font: FONT as string | undefined }
  server.answer = ({ path }) => {
    if (path === '/OFL.txt') return { body: LICENCE }
    return sent.font === undefined ? { status: 404, body: '' } : { body: sent.font }
  }
  const file = (name: string, content: string) => ({
    name,
    url: new URL(name, server.address).href,
    bytes: content.length,
    blob: createHash('sha1').update(`blob ${content.length}\0${content}`).digest('hex'),
  })
  const font: OpenFont = {
    id: 'plain',
    family: 'Plain',
    kind: 'text',
    line: '',
    weights: [400, 400],
    read: '',
    source: '',
    upstream: { repo: '', commit: '' },
    licence: { name: '', file: file('OFL.txt', LICENCE) },
    files: [file('Plain.ttf', FONT)],
  }

  const { e } = await testApp(t, join(import.meta.dirname, '../..'))
  const shelf = inEngine(e, () => fontShelf([font]))
  inEngine(e, () => handleFonts(shelf))
  const state = async () => (await inEngine(e, shelf.here)).open[0]
  /** Gets it and waits for the run’s end. */
  async function get() {
    const ended = new Promise<Run>((resolve) => e.runs.onEnded(resolve))
    inEngine(e, () => shelf.get('plain'))
    await e.jobs.tick()
    const { id, state, error } = await ended
    const [step] = e.runs.stepsOf(id)
    return { run: state, error, step }
  }
  return { e, server, sent, font, shelf, state, get }
}

test('an open font is got once, and its files are served', async (t) => {
  const { e, server, shelf, state, get } = await shelfOf(t)
  assert.deepEqual(await state(), { id: 'plain', state: 'missing' })
  inEngine(e, () => assert.equal(shelf.file('plain', 'Plain.ttf'), undefined))

  const { run, step } = await get()
  assert.deepEqual({ run, step: step?.state }, { run: 'worked', step: 'done' })
  assert.deepEqual(await state(), { id: 'plain', state: 'here' })
  inEngine(e, () => {
    assert.equal(readFileSync(shelf.file('plain', 'Plain.ttf') ?? '', 'utf8'), FONT)
    assert.equal(shelf.file('plain', '../plain/Plain.ttf'), undefined)
    assert.deepEqual(shelf.get('plain'), { id: 'plain', state: 'here' })
  })
  assert.equal(server.requests.length, 2)
})

for (const [why, font, detail] of [
  ['a byte more', `${FONT}f`, 'Plain.ttf is bigger than the 150000 bytes the list says'],
  ['a byte less', FONT.slice(1), 'Plain.ttf was 149999 bytes, not the 150000 the list says'],
  ['another letter', `${FONT.slice(1)}x`, /^Plain.ttf didn’t match its checksum \([0-9a-f]{40}\)$/],
  ['no file', undefined, 'Plain.ttf couldn’t be fetched: 404'],
] as const) {
  test(`what isn’t the listed file is refused: ${why}`, async (t) => {
    const { sent, state, get } = await shelfOf(t)
    sent.font = font
    const { run, error } = await get()
    assert.equal(run, 'failed')
    if (typeof detail === 'string') assert.equal(error?.detail, detail)
    else assert.match(error?.detail ?? '', detail)
    const line = `Plain couldn’t be got: ${error?.detail}`
    assert.deepEqual(await state(), { id: 'plain', state: 'failed', line })

    sent.font = FONT
    assert.equal((await get()).run, 'worked')
  })
}

test('a stopped fetch is no failure: the font is missing as before', async (t) => {
  const { e, server, state, shelf } = await shelfOf(t)
  server.answer = () => {
    for (const { id } of e.runs.open()) e.runs.stop(id)
    return { body: FONT }
  }
  inEngine(e, () => shelf.get('plain'))
  await e.jobs.tick()
  while ((await state())?.state === 'getting') await new Promise(setImmediate)
  assert.deepEqual(await state(), { id: 'plain', state: 'missing' })
})

test('a font whose checksums aren’t known isn’t asked for', async (t) => {
  const { e } = await testApp(t, join(import.meta.dirname, '../..'))
  await inEngine(e, async () => {
    const { get, here } = fontsOf()
    const { state } = get('inter')
    assert.equal(state, 'failed')
    assert.deepEqual((await here()).open[0], get('inter'))
    assert.throws(() => get('arial'), { line: 'There is no open font arial to get.', status: 400 })
  })
  assert.equal(e.runs.open().length, 0)
})
