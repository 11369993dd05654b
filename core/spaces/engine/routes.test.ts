import assert from 'node:assert/strict'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { ownCall } from '#packages/engine'
import { startSpaces } from './automations/test-automations.ts'
import { runOnce } from './runs/by-hand.ts'
import { testSpaces } from './test-spaces.ts'

test('what the door refuses, and answers for a space that is gone', async (t) => {
  const { ask, garden } = await testSpaces(t)
  const at = `/spaces/${garden.id}`
  const none = { deleted: 0, kept: 0, left: 0, undo: false }
  for (const [route, sent, status, shown] of [
    ['GET /spaces/nope', undefined, 200, { gone: true }],
    ['PUT /spaces/nope', { name: 'A' }, 200, { gone: true }],
    ['POST /spaces/nope/sources', {}, 200, { gone: true }],
    ['POST /spaces/nope/seen', {}, 200, { seen: false }],
    ['DELETE /spaces/nope', {}, 200, none],
    ['GET /spaces/nope/setup/s', undefined, 404, { line: 'That space is gone.' }],
    [`GET ${at}/setup/s`, undefined, 404, { line: 'That automation isn’t here any more.' }],
    ['POST /spaces', { name: 'GARDEN' }, 400, { line: 'There’s a space called “GARDEN” already.' }],
    [`POST ${at}/sources`, {}, 400, { line: 'Say what to add: a link, a folder, a channel.' }],
    [`POST ${at}/automations/check`, { program: ' ' }, 400, { line: 'Write the program first.' }],
    [
      `POST ${at}/automations/tea/rename`,
      {},
      404,
      { line: 'There’s no such thing to do to an automation.' },
    ],
  ] as const) {
    const answer = await ask<Record<string, unknown>>(route, sent)
    const fields = Object.keys(shown).map((key) => [key, answer.body[key]])
    assert.deepEqual(
      { route, status: answer.status, ...Object.fromEntries(fields) },
      { route, status, ...shown },
    )
  }

  const { body } = await ask<{ text: string }>('GET /spaces/reference')
  assert.match(body.text, /when\(/, 'no space’s page')
  const menu = await ask<{ services: object[] }>('GET /spaces/offers')
  assert.ok(menu.body.services.length > 0)
})

test('a run shows the pictures that it gave back, and no other file', async (t) => {
  const folder = mkdtempSync(join(tmpdir(), 'tessary-'))
  t.after(() => rmSync(folder, { recursive: true }))
  const [svg, text, other] = ['a.svg', 'a.txt', 'b.svg'].map((name) => join(folder, name))
  for (const file of [svg, text, other]) writeFileSync(file ?? '', '<svg/>')

  const { add, ask, automate, door, within, space } = await startSpaces(t)
  add('studio.draw', () => ({ summary: 'Drew it', data: { files: [svg, text] } }))
  const name = automate("call('studio.draw', {})\nnotify('Drew it')")
  const { run } = await within(() => runOnce(space, name, { wait: true }))
  assert.equal(run.state, 'done', run.reason)
  const at = `GET /spaces/${space}/automations/${name}/runs/${run.id}/file?path=`
  const statusOf = async (path = '') => (await ask(at + encodeURIComponent(path))).status
  assert.deepEqual(
    [await statusOf(svg), await statusOf(text), await statusOf(other)],
    [200, 400, 404],
  )
  const path = at.slice('GET '.length) + encodeURIComponent(svg ?? '')
  const { headers } = await door.request(path, {}, ownCall({ origin: 'button', user: true }))
  assert.equal(headers.get('content-disposition'), 'attachment')
})
