import assert from 'node:assert/strict'
import { test } from 'node:test'
import { studio } from '../../state/studio.ts'
import { entryOf, entryOn } from '../models/registry.ts'
import { testServices } from '../services/test-services.ts'
import type { ModelEntry } from '../types/model.ts'
import { refreshModel } from './listed/refresh-model.ts'
import { pricesFor } from './price-view.ts'
import { refreshPrices, startPriceRefresh } from './refresh.ts'

const GROK = 'x-ai/grok-imagine-image-2.0'
const LYRIA = 'google/lyria-3-pro-preview'
const VEO = 'google/veo-3.1-fast'

function entryWith(id: string, more: Partial<ModelEntry> = {}): ModelEntry {
  const entry = entryOf(id)
  assert.ok(entry)
  return { ...entry, ...more }
}

function ratesOn(service: { pages: Map<string, object> }, entry: ModelEntry, rates: object[]) {
  service.pages.set(entry.runware?.slug ?? '', { info: { 'x-pricing': { rates } } })
}

test('what OpenRouter lists counts, and what cannot be read changes nothing', async (t) => {
  const { here, media } = await testServices(t)
  await here(async () => {
    const key = 'img.output_image.image.1k'
    const grok = entryWith(GROK, { researched: { [key]: 0.01, 'img.input_image.image': 0 } })
    assert.equal(pricesFor(grok).source, 'researched')
    media.lists(GROK, { tag: 'another name' })
    media.lists(VEO, { tag: 'google-vertex' })
    const [refresh, other] = [refreshPrices(), refreshPrices()]
    assert.equal(refresh, other)
    const { failed } = await refresh
    assert.ok(failed.length > 5 && failed.every((line) => !line.startsWith(GROK)))

    // The listing says "1K", and of photos that go in it says nothing.
    studio().prices.del(GROK)
    await refreshModel(grok, undefined)
    const view = pricesFor(grok)
    assert.deepEqual(
      [view.get(key), view.get('img.input_image.image'), view.problem],
      [0.02, 0, null],
    )
    const [change] = view.changes
    assert.deepEqual([change?.key, change?.old, change?.new], [key, 0.01, 0.02])
    await refreshModel(grok, undefined)
    assert.deepEqual(pricesFor(grok).changes, view.changes)

    const before = studio().prices.get(VEO)
    media.meets(`GET /models/${VEO}`, { status: 500 })
    await assert.rejects(refreshModel(entryWith(VEO), []))
    assert.deepEqual(studio().prices.get(VEO), before)
    await refreshModel(entryWith(VEO), [])
    assert.equal(pricesFor(entryWith(VEO)).problem, 'OpenRouter no longer lists this video model')
    assert.deepEqual(studio().prices.get(VEO)?.values, before?.values)
  })
})

test('prices that couldn’t be read or used are read again within the hour', async (t) => {
  const { here, media, runware } = await testServices(t)
  t.mock.timers.enable({ apis: ['setInterval'] })
  for (const id of [GROK, LYRIA]) media.lists(id, { tag: 'only' })
  await here(async () => {
    media.meets(`GET /models/${GROK}`, { status: 500 })
    await refreshPrices()
    const { fetchedAt } = pricesFor(entryWith(LYRIA))
    const wan = entryWith('alibaba/wan-3.0')
    assert.equal(pricesFor(wan).problem, 'Runware no longer lists this model')
    ratesOn(runware, wan, [{ label: '720p', amount: 0.1 }])
    startPriceRefresh()
    t.mock.timers.tick(60 * 60_000)
    await refreshPrices()
    assert.equal(pricesFor(entryWith(GROK)).source, 'live')
    assert.equal(pricesFor(wan).problem, null)
    // The others aren’t read anew.
    assert.equal(pricesFor(entryWith(LYRIA)).fetchedAt, fetchedAt)
  })
})

test('a price of Runware’s that went, came or can’t be told stops the model there', async (t) => {
  const { here, runware } = await testServices(t)
  await here(async () => {
    const veo = entryOn(VEO, 'runware') ?? entryWith(VEO)
    const read = async (rates: object[], entry = veo) => {
      ratesOn(runware, entry, rates)
      await refreshModel(entry, undefined)
      return pricesFor(entry)
    }
    assert.equal((await read([{ amount: 0.1 }])).get('rw.'), 0.1)
    const both = await read([
      { unit: 'second', amount: '0.2' },
      { unit: 'image', amount: 0.3 },
    ])
    assert.deepEqual([both.get('rw.unit.second'), both.get('rw.unit.image')], [0.2, 0.3])
    const gone = both.changes.find(({ key }) => key === 'rw.')
    assert.deepEqual([gone?.old, gone?.new], [0.1, null])

    const odd = await read([{ label: 'HD', basis: 'resolution', amount: 1 }])
    assert.equal(
      odd.problem,
      'Runware prices "HD" by resolution, which can\'t be estimated exactly',
    )
    assert.equal(odd.get('rw.unit.second'), 0.2)
    const news = await read([{ label: 'HD', amount: 1 }], { ...veo, knownSkus: ['SD'] })
    assert.equal(news.problem, 'Runware added a price "HD" that hasn\'t been researched')
    runware.pages.clear()
    await refreshModel(veo, undefined)
    assert.equal(pricesFor(veo).problem, 'Runware no longer lists this model')
  })
})
