import assert from 'node:assert/strict'
import { test } from 'node:test'
import { engine, inEngine } from '#packages/engine'
import { isXPerson, linkOf, listOf } from './link.ts'
import { isShort, resolveShort, tweetIdOf } from './short-link.ts'

const AGENT = { origin: 'chat' } as const
const PRESS = { origin: 'button', user: true } as const

function inHome<Answer>(work: () => Promise<Answer>): Promise<Answer> {
  const e = engine({ memory: true, quiet: true })
  return inEngine(e, work).finally(() => e.close())
}

for (const [text, caller, expected] of [
  [' example.com/v ', AGENT, 'https://example.com/v'],
  ['HTTPS://Example.com', AGENT, 'https://example.com/'],
  ['not a link', PRESS, 'That isn’t a link.'],
  ['ftp://example.com/v', PRESS, 'That isn’t a link to a page.'],
  ['http://127.1/v', PRESS, 'http://127.0.0.1/v'],
  ['http://127.1/v', AGENT, 'This link leads into your own network.'],
  ['http://[::ffff:10.0.0.1]/v', AGENT, 'This link leads into your own network.'],
  ['https://1.1.1.1/?X-Amz-Signature=1', AGENT, 'This link holds a key.'],
  ['https://1.1.1.1/?accessToken=1', AGENT, 'This link holds a key.'],
  ['https://1.1.1.1/?access_token=1', PRESS, 'https://1.1.1.1/?access_token=1'],
  ['https://1.1.1.1/?keyword=tea', AGENT, 'https://1.1.1.1/?keyword=tea'],
] as const) {
  test(`${text} of ${caller.origin}`, async () => {
    const answer = await inHome(() => linkOf(text, caller)).catch(({ message }) => message)
    assert.equal(answer, expected)
  })
}

const YT = 'https://www.youtube.com'
for (const [link, source, kind] of [
  ['https://m.youtube.com/watch?v=a&list=PL1', `${YT}/playlist?list=PL1`, 'playlist'],
  [`${YT}/@tea`, `${YT}/@tea/videos`, 'channel'],
  [`${YT}/@tea/SHORTS`, `${YT}/@tea/shorts`, 'channel'],
  [`${YT}/channel/UC1/about`, `${YT}/channel/UC1/videos`, 'channel'],
  [`${YT}/watch?v=a`, `${YT}/watch?v=a`, 'page'],
  ['https://notyoutube.com/@tea', 'https://notyoutube.com/@tea', 'page'],
] as const) {
  test(`${link} leads to a ${kind}`, () => {
    const { channel, playlist, ...place } = listOf(link)
    assert.deepEqual(
      { ...place, kind: channel ? 'channel' : playlist ? 'playlist' : 'page' },
      { source, kind },
    )
  })
}

for (const [link, post, person] of [
  ['https://x.com/tea/status/12/photo/1', '12', false],
  ['https://mobile.twitter.com/tea/status/12?s=20', '12', false],
  ['https://x.com/tea', undefined, true],
  ['https://x.com/tea/status/new', undefined, false],
  ['https://x.com/Explore', undefined, false],
  ['https://netflix.com/tea/status/12', undefined, false],
] as const) {
  test(`${link} on X`, () => {
    assert.deepEqual({ post: tweetIdOf(link), person: isXPerson(link) }, { post, person })
  })
}

test('a short link is followed, but not into the person’s own network', async () => {
  const targets: Record<string, string> = {
    'https://t.co/a': 'https://bit.ly/b',
    'https://bit.ly/b': 'https://1.1.1.1/tea',
    'https://t.co/home': 'http://192.168.0.1/',
    'https://t.co/loop': 'https://t.co/loop',
  }
  const fetch = async (link: string | URL | Request) => {
    const location = targets[String(link)]
    return new Response(null, location ? { status: 301, headers: { location } } : { status: 200 })
  }
  assert.deepEqual(['https://t.co/a', 'https://at.co/a'].map(isShort), [true, false])
  await inHome(async () => {
    assert.equal(await resolveShort('https://t.co/a', fetch), 'https://1.1.1.1/tea')
    for (const link of ['https://t.co/home', 'https://t.co/loop', 'https://t.co/gone']) {
      await assert.rejects(resolveShort(link, fetch))
    }
  })
})
