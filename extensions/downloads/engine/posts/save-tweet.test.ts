import assert from 'node:assert/strict'
import { readdirSync } from 'node:fs'
import { type TestContext, test } from 'node:test'
import type { FunctionContext, Problem } from '#packages/contracts'
import { inEngine } from '#packages/engine'
import { downloads } from '../state/downloads.ts'
import { appAtHome } from '../state/test-site.ts'
import { readTweet } from './read-tweet.ts'
import { saveTweet } from './save-tweet.ts'

const PIXEL = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

const photo = (name: string) => ({
  type: 'photo',
  media_url_https: `https://pbs.twimg.com/media/${name}.png`,
})

const POST = {
  __typename: 'Tweet',
  id_str: '20',
  text: 'Tea',
  created_at: '2026-05-01T10:00:00.000Z',
  user: { screen_name: 'ada', name: 'Ada' },
  mediaDetails: [photo('a'), photo('gone')],
}

/** An engine whose X has one post and sends one of its two pictures. */
async function withX(t: TestContext) {
  const requests: string[] = []
  const steps: string[] = []
  const { e, add } = await appAtHome(t, {
    async fetch(input) {
      const { hostname, pathname, searchParams } = new URL(String(input))
      requests.push(pathname)
      if (hostname === 't.co') {
        return new Response(null, {
          status: 301,
          headers: { location: 'https://x.com/a/status/20' },
        })
      }
      if (hostname === 'cdn.syndication.twimg.com') {
        const isThere = searchParams.get('id') === '20'
        return isThere ? Response.json(POST) : Response.json({}, { status: 404 })
      }
      if (pathname.includes('gone')) return new Response('', { status: 404 })
      return new Response(PIXEL, { headers: { 'content-type': 'image/png' } })
    },
  })
  const taken: unknown[] = []
  add('studio.add', (input) => {
    taken.push(input.files)
    return { summary: 'Added' }
  })
  const step = (text: string) => {
    steps.push(text)
    return {
      done: (words: string) => steps.push(words),
      failed: (words: string) => steps.push(words),
    }
  }
  const ctx = {
    caller: { origin: 'button', user: true },
    run: { id: 'run-1', step, made: () => {} },
    call: (name: string, input: unknown) => e.dispatch(name, input, { origin: 'app' }),
    now: e.store.now,
    log: () => {},
  } as unknown as FunctionContext
  return { e, requests, steps, taken, save: (link: string) => saveTweet({ link }, ctx) }
}

test('a post is saved once with the pictures that X sends, also by two at once', async (t) => {
  const { e, requests, steps, taken, save } = await withX(t)
  await inEngine(e, async () => {
    const [first, second] = await Promise.all([save('x.com/ada/status/20'), save('https://t.co/z')])
    const { row, missed } = first
    assert.deepEqual({ missed, already: second.already }, { missed: 1, already: true })
    assert.equal(second.row.id, row.id)
    const { files } = downloads()
    const names = ['ada-20-1.png', 'ada-20.md', `${row.id}.jpg`, `${row.id}.json`]
    assert.deepEqual(readdirSync(files.path(row.month)).sort(), names.sort())
    const path = files.path(`${row.month}/ada-20-1.png`)
    const item = { path, id: `${row.id}-1`, title: '@ada: Tea', site: 'x', link: row.link }
    assert.deepEqual(taken, [[item]])
    assert.ok(steps.includes('Saved 1 of 2; X didn’t send the rest'))

    const before = requests.length
    const read = await readTweet('link', '20')
    assert.ok(read.state === 'tweet')
    assert.deepEqual(read.saved, { id: row.id, at: row.at })
    assert.equal(requests.length, before)
  })
})

for (const [link, line] of [
  ['x.com/ada', 'That isn’t a link to a tweet.'],
  ['x.com/ada/status/21', 'X doesn’t give this tweet.'],
] as const) {
  test(`${link} saves nothing: ${line}`, async (t) => {
    const { e, save } = await withX(t)
    await inEngine(e, () => assert.rejects(save(link), (error: Problem) => error.line === line))
  })
}
