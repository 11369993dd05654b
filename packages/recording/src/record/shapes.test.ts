import assert from 'node:assert/strict'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { readCalls } from '../folder/flow-files.ts'
import { Mask } from '../mask/mask.ts'
import type { FetchCall } from '../types/index.ts'
import { filterAnswer } from './filter-answer.ts'
import { refusedRead } from './read-only.ts'
import { Recorder } from './recorder.ts'

const mask = new Mask({
  rows: [
    { kind: 'chat', real: ['-100111'], demo: ['-100222'], words: 'keep' },
    { kind: 'chat', real: ['700111'], demo: ['700222'], words: 'Sounds good.' },
    { kind: 'value', real: ['Harbor', '900111'], demo: ['Mira', '900222'] },
    { kind: 'file', real: ['KeyOfTheirs'], demo: ['KeyOfMira'] },
  ],
})

for (const [method, url, why] of [
  ['POST', 'https://api.telegram.org/bot1:a/getMe', undefined],
  [
    'POST',
    'https://api.telegram.org/bot1:a/sendMessage',
    /^Telegram’s sendMessage would change the founder’s account: only getMe, getUpdates, getChat are recorded$/,
  ],
  ['GET', 'https://api.telegram.org/file/bot1:a/b.png', /no file is downloaded/],
  ['GET', 'https://web.telegram.org/bot1:a/getMe', /only at api.telegram.org, not web/],
  ['GET', 'https://api.figma.com/v1/me', undefined],
  ['GET', 'https://api.figma.com/v1/files/KeyOfTheirs/comments', undefined],
  ['GET', 'https://api.figma.com/v1/files/Another', /isn’t on the mask’s table/],
  ['GET', 'https://api.figma.com/v1/teams/1', /only the founder’s Figma files/],
  ['POST', 'https://api.figma.com/v1/files/KeyOfTheirs/comments', /^a POST to Figma/],
] as const) {
  test(`${method} ${url} while recording`, () => {
    const shape = url.includes('telegram') ? 'telegram' : 'figma'
    const answer = refusedRead(shape, method, url, mask)
    if (why) assert.match(answer ?? '', why)
    else assert.equal(answer, undefined)
  })
}

const from = { id: 900111, is_bot: false, first_name: 'Harbor', last_name: 'Adams', photo: {} }
const chat = { id: -100111, type: 'group', title: 'Secret plans', permissions: {} }
const bold = { type: 'bold', offset: 0, length: 2 }
const words = { message_id: 1, date: 2, chat, from, text: 'hello', entities: [bold] }
const plain = {
  message_id: 1,
  date: 2,
  chat: { id: -100111, type: 'group' },
  from: { id: 900111, is_bot: false, first_name: 'Harbor' },
  text: 'hello',
}
const clean = { ...plain, entities: [bold] }

for (const [what, update, passes] of [
  ['words of a known chat', { message: words }, { message: clean }],
  [
    'an edit that answers',
    { edited_message: { ...words, edit_date: 3, reply_to_message: words } },
    { edited_message: { ...clean, edit_date: 3, reply_to_message: clean } },
  ],
  [
    'a link to somebody',
    { message: { ...words, entities: [{ ...bold, user: from }, bold] } },
    { message: clean },
  ],
  [
    'a chat with a stand-in',
    { message: { ...words, chat: { id: 700111 } } },
    { message: { ...plain, chat: { id: 700111 }, text: 'Sounds good.' } },
  ],
  ['another chat', { message: { ...words, chat: { id: 5 } } }, undefined],
  ['a stranger in a known chat', { message: { ...words, from: { id: 5 } } }, undefined],
  ['a photo', { message: { ...words, photo: [] } }, undefined],
  ['a button', { callback_query: { from } }, undefined],
] as const) {
  test(`Telegram’s updates: ${what}`, () => {
    const body = { ok: true, result: [{ update_id: 9, ...update }] }
    const answer = filterAnswer(
      'telegram',
      'https://api.telegram.org/bot1:a/getUpdates',
      body,
      mask,
    )
    const result = passes ? [{ update_id: 9, ...passes }] : []
    assert.deepEqual(answer, { ok: true, result })
  })
}

for (const [path, body, passes] of [
  [
    '/bot1:a/getChat',
    { ok: true, result: { id: 5 } },
    { ok: false, error_code: 400, description: 'Bad Request: chat not found' },
  ],
  ['/bot1:a/getChat', { ok: false, description: 'no' }, { ok: false, description: 'no' }],
  ['/v1/me', { handle: 'Harbor', email: 'h@a.example', img_url: 'x' }, { handle: 'Harbor' }],
  [
    '/v1/files/KeyOfTheirs/comments',
    {
      comments: [
        { message: 'a', user: { handle: 'Harbor', img_url: 'x' } },
        { message: 'b', user: { handle: 'Somebody' } },
      ],
      thumbnailUrl: 'y',
      profile_picture: 'z',
    },
    {
      comments: [{ message: 'a', user: { handle: 'Harbor' } }, { message: 'b' }],
      thumbnailUrl: 'y',
    },
  ],
] as const) {
  test(`what passes of ${path}: ${JSON.stringify(body)}`, () => {
    const shape = path.startsWith('/v1') ? 'figma' : 'telegram'
    assert.deepEqual(filterAnswer(shape, `https://a.example${path}`, body, mask), passes)
  })
}

test('the person’s accounts are asked in real values and kept in demo ones', async (t) => {
  const dir = mkdtempSync(join(tmpdir(), 'shapes-'))
  t.after(() => rmSync(dir, { recursive: true }))
  const asked: string[] = []
  const fetch = async (input: string | URL | Request) => {
    asked.push(String(input))
    if (asked.length === 2) return new Response('<p>Harbor</p>', { status: 502 })
    return Response.json({ name: 'By Harbor', user: { handle: 'Harbor', avatar: 'x' } })
  }
  const recorder = new Recorder({
    dir,
    flow: 'demo',
    home: dir,
    mask,
    world: { fetch },
    plays: true,
  })
  recorder.start({})
  const file = 'https://api.figma.com/v1/files/KeyOfMira'
  const answer = await recorder.fetch(file)
  const text = await answer.text()
  const broken = await recorder.fetch(file)
  await assert.rejects(recorder.fetch(`${file}x`), { name: 'ReadOnly' })
  recorder.stop()

  assert.equal(text, '{"name":"By Mira","user":{"handle":"Mira"}}')
  assert.deepEqual([broken.status, broken.body], [502, null])
  const real = 'https://api.figma.com/v1/files/KeyOfTheirs'
  assert.deepEqual(asked, [real, real])
  const [first, second, third] = (readCalls(dir) as FetchCall[]).map((call) => call.answer)
  assert.deepEqual(
    [first?.body, second?.dropped, third?.error?.name],
    [text, 'not words', 'ReadOnly'],
  )
})
