import assert from 'node:assert/strict'
import { test } from 'node:test'
import { ListedPart } from './errors.ts'
import { connectionTo, contextWith } from './fixtures/context.ts'
import { runware } from './runware.ts'
import type { RunwareTask } from './runware-api.ts'

const conn = connectionTo('runware')
const VEO = 'google:3@3'
const LITE = 'google:veo@3.1-lite'

interface Fake {
  answer?(task: RunwareTask): object
  /** The public pages of the models, by slug. */
  pages?: Record<string, object>
}

/** A service and its public site; `offsets` are the pages of its search that were asked for. */
function service({ answer = () => ({}), pages = {} }: Fake) {
  const offsets: unknown[] = []
  const { ctx } = contextWith({
    async fetch(url, init) {
      const slug = /\/docs\/models\/(.+)\/schema\.json$/.exec(String(url))?.[1]
      if (slug !== undefined) {
        return pages[slug] ? Response.json(pages[slug]) : new Response('', { status: 404 })
      }
      const [task] = JSON.parse(String(init?.body)) as [RunwareTask]
      if (task.taskType === 'modelSearch') offsets.push(task.offset)
      const result = answer(task)
      if ('errors' in result) return Response.json(result, { status: 500 })
      return Response.json({ data: [{ taskUUID: task.taskUUID, ...result }] })
    },
  })
  return { ctx, offsets }
}

for (const [balance, usd] of [
  [12.345, 12.35],
  [{ amount: 7.126 }, 7.13],
  ['much', undefined],
] as const) {
  test(`a balance of ${JSON.stringify(balance)} tells ${usd ?? 'no'} dollars`, async () => {
    const { ctx } = service({ answer: () => ({ balance }) })
    const { money } = await runware.check(conn, ctx)
    assert.deepEqual(money, usd ? { kind: 'balance', usd, at: ctx.now() } : { kind: 'none' })
  })
}

test('a refused key is told from a service that fails', async () => {
  const refusing = service({ answer: () => ({ errors: [{ code: 'invalidApiKey' }] }) })
  await assert.rejects(runware.check(conn, refusing.ctx), {
    name: 'Refused',
    message: 'Runware didn’t accept that key.',
  })
  const failing = service({ answer: () => ({ errors: [{ code: 'busy' }] }) })
  await assert.rejects(runware.check(conn, failing.ctx), { line: 'Runware didn’t answer.' })
  const keyless = contextWith({ key: async () => undefined })
  await assert.rejects(async () => runware.offers?.(conn, keyless.ctx), { name: 'Refused' })
  assert.deepEqual(await runware.balance?.(conn, keyless.ctx), { kind: 'none' })
})

test('videos cost what their pages say, else about what they cost before', async () => {
  const rate = (label: string | undefined, amount: number) => ({
    label,
    amount,
    unit: 'durationSecond',
  })
  const info = { 'x-pricing': [rate('720p / 1080p', 0.05), rate('4K', 0.1)] }
  const { ctx } = service({
    pages: {
      'google-veo-3-1-fast': { info },
      'google-veo-3-1': { info: { ...info, 'x-status': 'deprecated' } },
      // Newer pages have a record around the list.
      'runway-aleph-2-0': {
        info: { 'x-status': 'live', 'x-pricing': { rates: [rate(undefined, 0.3)] } },
      },
    },
  })
  const offers = (await runware.offers?.(conn, ctx)) ?? []
  const priceOf = (id: string) => offers.find((offer) => offer.id === id)?.price
  assert.deepEqual(priceOf(VEO), { usd: 0.05, per: 'second', from: true })
  assert.deepEqual(priceOf('google:3@2'), { usd: 0.2, per: 'second', about: true })
  assert.deepEqual(priceOf('runway:aleph@2.0'), { usd: 0.3, per: 'second' })
  assert.deepEqual(priceOf('meshy:meshy@6'), { usd: 0.8, per: 'model' })
  assert.deepEqual(
    offers.map(({ id }) => id),
    runware.first?.(conn, ctx).map(({ id }) => id),
  )
})

const models = (offset: number, count: number) =>
  Array.from({ length: count }, (_, at) => ({ air: `acme:${offset + at}@1`, name: 'Acme' }))

for (const [why, results, totalResults, asked] of [
  ['up to the total', 100, 250, [0, 100, 200]],
  ['at most five pages without a total', 100, undefined, [0, 100, 200, 300, 400]],
  ['one page when it isn’t full', 99, undefined, [0]],
  ['one page when it holds the total', 50, 50, [0]],
  ['in steps of what a page holds', 50, 120, [0, 50, 100]],
] as const) {
  test(`the search reads ${why}`, async () => {
    const { ctx, offsets } = service({
      answer: ({ offset }) => ({ results: models(Number(offset), results), totalResults }),
    })
    const offers = (await runware.offers?.(conn, ctx)) ?? []
    assert.deepEqual(offsets, asked)
    const first = runware.first?.(conn, ctx) ?? []
    assert.equal(offers.length, first.length + asked.length * results)
  })
}

test('found models are told apart, and none is offered twice', async () => {
  const results = [
    { air: LITE, name: 'Veo' },
    { air: 'acme:1@1', name: 'Acme', version: 'v2', architecture: 'AcmeVideo', downloadCount: 9 },
    { air: 'acme:1@1', name: 'Acme again' },
    { id: 'luma:x@1' },
    null,
  ]
  const { ctx } = service({ answer: () => ({ results }) })
  const offers = (await runware.offers?.(conn, ctx)) ?? []
  const searchOffers = offers.slice(runware.first?.(conn, ctx).length)
  assert.deepEqual(
    searchOffers.map(({ id, name, section, maker, downloads }) => [
      id,
      name,
      section,
      maker?.name,
      downloads,
    ]),
    [
      ['acme:1@1', 'Acme v2', 'video', 'acme', 9],
      ['luma:x@1', 'luma:x@1', 'image', 'Luma', undefined],
    ],
  )
})

test('a page that fails leaves a part of the list, with the reason', async () => {
  const { ctx } = service({
    answer: ({ offset }) =>
      offset === 100
        ? { errors: [{ message: 'Too busy. ' }] }
        : { results: models(Number(offset), 100), totalResults: 300 },
  })
  await assert.rejects(
    async () => runware.offers?.(conn, ctx),
    (error) => {
      assert.ok(error instanceof ListedPart)
      assert.equal(
        error.message,
        'its search for more models failed (Runware returned 500: Too busy)',
      )
      const ids = error.offers.map(({ id }) => id)
      assert.ok(ids.includes(VEO) && ids.includes('acme:0@1') && ids.includes('acme:299@1'))
      return true
    },
  )
})
