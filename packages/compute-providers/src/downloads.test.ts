import assert from 'node:assert/strict'
import { createHash } from 'node:crypto'
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, test } from 'node:test'
import { Net } from '#packages/store/light.ts'
import { fetchDownload, getPinned } from './downloads.ts'

const MB = 1_000_000
const content = Buffer.alloc(20 * MB, 'tessary')
const sha256 = createHash('sha256').update(content).digest('hex')
const pin = { url: 'https://files.example/kit', sha256, bytes: content.length, what: 'Colima' }

let folder = ''
let lines: string[] = []
const get = (changes = {}) =>
  getPinned({ ...pin, ...changes }, join(folder, 'kit'), fetchDownload, (line) => lines.push(line))

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'downloads-'))
  lines = []
})
afterEach(() => {
  Net.use(null)
  rmSync(folder, { recursive: true })
})

/** Answers in pieces of one megabyte, without a size. */
function serve(bytes: Buffer, failure?: Error) {
  const body = new ReadableStream({
    start(controller) {
      for (let at = 0; at < bytes.length; at += MB) controller.enqueue(bytes.subarray(at, at + MB))
      failure ? controller.error(failure) : controller.close()
    },
  })
  Net.use(async () => new Response(body))
}

test('a wrong file is replaced, each tenth is told once, and the file is used again', async () => {
  serve(content)
  writeFileSync(join(folder, 'kit'), 'an older one')
  await get()
  assert.deepEqual(lines, [
    'Getting Colima (20 MB)',
    ...[2, 4, 6, 8, 10, 12, 14, 16, 18].map((mb) => `Getting Colima: ${mb} of 20 MB`),
  ])
  assert.ok(readFileSync(join(folder, 'kit')).equals(content))

  Net.use(async () => assert.fail('it was fetched again'))
  await get()
  assert.equal(lines.length, 10)
})

for (const [why, answer, changes, failure] of [
  ['another file', () => serve(Buffer.alloc(MB)), {}, { status: 502, fix: /^Get it again/ }],
  ['no file', () => Net.use(async () => new Response('', { status: 404 })), {}, { status: 502 }],
  ['a line that breaks', () => serve(content, new Error('gone')), {}, { message: /gone/ }],
  ['no https', () => serve(content), { url: 'http://files.example/kit' }, { status: 400 }],
  ['an unchecked pin', () => serve(content), { sha256: '' }, { status: 409 }],
] as const) {
  test(`nothing stays of ${why}`, async () => {
    answer()
    await assert.rejects(get(changes), failure)
    assert.deepEqual(readdirSync(folder), [])
  })
}
