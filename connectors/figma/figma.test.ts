import assert from 'node:assert/strict'
import { readFileSync } from 'node:fs'
import { basename } from 'node:path'
import { test } from 'node:test'
import { playedFigma } from '../../tests/fakes/figma.ts'
import { testConnector } from '../src/test-connector.ts'
import { connectorSuite } from '../src/test-suite.ts'
import { batchesOf, picturesPath } from './client/batches.ts'
import { fileOf } from './client/file-of.ts'

const FOLDER = import.meta.dirname
const LINK = 'https://www.figma.com/design/AbC123/Shop'

connectorSuite(FOLDER, { read: { fn: 'figma.file', input: { link: LINK }, what: 'That file' } })

for (const [link, found] of [
  ['https://www.figma.com/design/AbC123/branch/XyZ789/Tea', { key: 'XyZ789' }],
  [` ${LINK}?node-id=12-34&t=x `, { key: 'AbC123', node: '12:34' }],
  ['figma.com/board/AbC123?node-id=12:34', { key: 'AbC123', node: '12:34' }],
  [`${LINK}?node-id=12%3A34`, { key: 'AbC123' }],
  ['abcde12345', { key: 'abcde12345' }],
] as const) {
  test(`the file of ${link}`, () => assert.deepEqual(fileOf(link), found))
}

for (const link of ['abcde1234', 'https://example.com/design/AbC123', 'a/../b-long-enough']) {
  test(`${link} is no file`, () =>
    assert.throws(() => fileOf(link), { status: 400, line: 'That isn’t a Figma file link.' }))
}

test('a file is its pages with the frames on them, those of sections too', async (t) => {
  const figma = playedFigma({
    pages: [
      {
        id: '0:1',
        name: 'Start',
        children: [
          { id: '1:1', name: 'Home', box: [10, 20, 300, 400], children: [{ id: '1:2' }] },
          { id: '1:3', visible: false },
          { id: '1:4', type: 'TEXT' },
          {
            id: '2:1',
            name: 'Shop',
            type: 'SECTION',
            children: [
              { id: '2:2', name: 'Cart' },
              { id: '2:3', type: 'SECTION', children: [{ id: '2:4' }] },
              { id: '2:5', visible: false },
            ],
          },
          {
            id: '3:1',
            name: 'Old',
            type: 'SECTION',
            children: [{ id: '3:2', type: 'SECTION' }],
          },
        ],
      },
    ],
  })
  const { call, requests } = await testConnector(t, FOLDER, { service: figma.fetch })
  const { summary, data } = await call('figma.file', { link: LINK })
  assert.equal(summary, '“Shop”: 1 page, 3 frames')
  const frames = [
    { id: '1:1', name: 'Home', x: 10, y: 20, w: 300, h: 400 },
    { id: '2:2', name: 'Cart', section: 'Shop' },
    { id: '3:1', name: 'Old' },
  ]
  const at = Date.UTC(2026, 0, 2, 3, 4, 5)
  assert.deepEqual(data, { name: 'Shop', at, pages: [{ id: '0:1', name: 'Start', frames }] })
  assert.equal(requests[0]?.url, 'https://api.figma.com/v1/files/AbC123?depth=3')
})

test('comments come with their point, and without their replies', async (t) => {
  const comment = (id: string, more: object) => ({
    id,
    message: 'Tea?',
    created_at: '1970-01-01T00:00:01Z',
    user: { handle: 'Ben' },
    ...more,
  })
  const onNode = { node_id: '1:1', node_offset: { x: 1, y: 2 } }
  const figma = playedFigma({
    pages: [{ id: '0:1', children: [{ id: '1:1', box: [10, 20, 300, 400] }] }],
    comments: [
      comment('1', { client_meta: onNode }),
      comment('2', { client_meta: { x: 5, y: 6 }, user: {}, resolved_at: 'then' }),
      comment('3', { client_meta: null }),
      comment('4', { parent_id: '1' }),
    ],
  })
  const { call, requests } = await testConnector(t, FOLDER, { service: figma.fetch })
  const common = { text: 'Tea?', by: 'Ben', at: 1_000, resolved: false }
  const pin = { node: '1:1', dx: 1, dy: 2 }
  const others = [
    { ...common, id: '2', by: 'Someone', resolved: true, x: 5, y: 6 },
    { ...common, id: '3' },
  ]
  const whole = await call('figma.comments', { link: LINK })
  assert.deepEqual(whole.data, [{ ...common, id: '1', ...pin, x: 11, y: 22 }, ...others])
  assert.equal(whole.summary, '3 comments on the file')

  const requestsBefore = requests.length
  const { data } = await call('figma.comments', { link: LINK, nodes: false })
  assert.deepEqual(data, [{ ...common, id: '1', ...pin }, ...others])
  assert.equal(requests.length - requestsBefore, 1)
})

test('frames are saved by id, by name, by the link or all', async (t) => {
  const pages = [
    {
      id: '0:1',
      children: [
        { id: '1:1', name: 'Home / Mobile' },
        { id: '1:2', name: 'Cart' },
        { id: '1:3', name: 'Undrawn' },
      ],
    },
  ]
  const figma = playedFigma({ pages, undrawn: ['1:3'] })
  const { call } = await testConnector(t, FOLDER, { service: figma.fetch })
  const saved = async (input: object) => {
    const { data, state, summary } = await call('figma.frames', { link: LINK, ...input })
    if (state === 'failed') return summary
    return (data as { file: string }[]).map(({ file }) => {
      assert.match(readFileSync(file, 'utf8'), /^PNG of /)
      return basename(file)
    })
  }
  assert.deepEqual(await saved({}), ['Home _ Mobile-1-1.png', 'Cart-1-2.png'])
  assert.deepEqual(await saved({ frames: ['CART', '1:1'] }), [
    'Home _ Mobile-1-1.png',
    'Cart-1-2.png',
  ])
  assert.deepEqual(await saved({ link: `${LINK}?node-id=1-2` }), ['1_2-1-2.png'])
  const ids = Array.from({ length: 25 }, (_, n) => `9:${n}`)
  assert.equal((await saved({ frames: ids })).length, 20)
  assert.equal(await saved({ frames: ['Nope'] }), 'None of those frames are in the file.')
})

test('links to pictures come with the number of requests they took', async (t) => {
  const figma = playedFigma({ undrawn: ['1:2'] })
  const { call } = await testConnector(t, FOLDER, { service: figma.fetch })
  const links = (input: object) => call('figma.frames', { link: LINK, links: true, ...input })
  const { summary, data } = await links({ frames: ['1:2', 'I3:4;5:6', 'Home', '1:2'] })
  assert.equal(summary, 'Figma made pictures of 1 of 2 frames, in 1 call')
  assert.deepEqual(data, {
    calls: 1,
    frames: [
      { id: '1:2', url: null },
      { id: 'I3:4;5:6', url: 'https://pictures.example/pictures/I3:4;5:6' },
    ],
  })
  const refused = { status: 400, line: 'Say which frames, by their ids.' }
  await assert.rejects(links({ frames: ['Home'] }), refused)
  await assert.rejects(links({ link: `${LINK}?node-id=1-2`, frames: [] }), refused)
})

test('a request for pictures is as long as it may be, and no longer', () => {
  const ids = ['1:1', '1:2', '1:3']
  const whole = `https://api.figma.com${picturesPath('k', ids, 2)}`.length
  assert.deepEqual(batchesOf('k', ids, 2, whole), [ids])
  assert.deepEqual(batchesOf('k', ids, 2, whole - 1), [['1:1', '1:2'], ['1:3']])
  assert.deepEqual(batchesOf('k', ids, 2, 10), [['1:1'], ['1:2'], ['1:3']])
})

test('what Figma says of a bad request is passed on', async (t) => {
  let body = '{"status":400,"err":"No such node"}'
  const service = () => new Response(body, { status: 400 })
  const { call } = await testConnector(t, FOLDER, { service })
  const read = () => call('figma.file', { link: LINK })
  await assert.rejects(read, { status: 400, line: 'Figma turned that down: No such node' })
  body = '<html>'
  await assert.rejects(read, { status: 400, line: 'Figma turned that down.' })
})

for (const [err, failed] of [
  ['Token expired', true],
  ['Invalid token', true],
  ['File not exportable', undefined],
] as const) {
  test(`a 403 with “${err}” ${failed ? 'is a key that stopped working' : 'leaves the account'}`, async (t) => {
    const service = () => Response.json({ status: 403, err }, { status: 403 })
    const { call, services } = await testConnector(t, FOLDER, { service })
    await assert.rejects(call('figma.file', { link: LINK }), { status: 403 })
    assert.equal(services.accounts('figma')[0]?.failed, failed)
  })
}
