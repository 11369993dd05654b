import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import type { LibraryModel } from '#packages/models'
import { platformWords } from '#packages/os'
import { defineStorage } from '#packages/store'
import { jobPrice } from '../../ui/words.ts'
import { cardReads } from '../month/card-reads.ts'
import { testModels } from '../test-models.ts'
import { howOf } from './badges.ts'
import { card, facts } from './card.ts'
import { capturesHere } from './made-here.ts'
import { mostUsed } from './most-used.ts'
import { placesOf } from './places.ts'
import { runsHere } from './runs-here.ts'

const HAIKU = 'anthropic/claude-haiku-5.5'
const TERRA = 'openai/gpt-6.1-terra'
const CAPTURE = 'apple/object-capture'
const { computer } = platformWords()

test('a card tells where its model runs, and what that costs', async (t) => {
  const states = { codex: 'ready', 'claude-code': 'ready' }
  const { e, connectBox, ran, within } = await testModels(t, { states })
  const { library } = e.models
  const { box } = await connectBox('My Box', 'org/tiny')
  const offer = { id: 'org/tiny', name: 'tiny', section: 'text', price: null } as const
  const { model: tiny } = library.add(box, offer)
  ran({ model: { id: HAIKU, name: 'Haiku' }, ended: undefined, state: 'working' })
  ran({ model: { id: HAIKU, name: 'Haiku' }, ended: e.models.ledger.monthStart() + 1234 })

  const reads = await within(cardReads)
  const modelOf = (id: string) => library.get(id) as LibraryModel
  const cardOf = (id: string) => within(() => card(modelOf(id), reads))
  const summary = (id: string) => {
    const { tier, where, badges, apps, gone } = cardOf(id)
    return { tier, where, badges: badges.map((badge) => within(() => howOf(badge))), apps, gone }
  }
  const none = { apps: [], gone: undefined }
  assert.deepEqual(summary(HAIKU), {
    tier: 'paid',
    where: 'OpenRouter',
    apps: ['design'],
    gone: undefined,
    badges: ['Your key'],
  })
  assert.deepEqual(summary(tiny.id), {
    tier: 'free',
    where: 'My Box',
    ...none,
    badges: [`Your server · ${new URL(box.address ?? '').host}`],
  })
  assert.deepEqual(summary(TERRA), {
    tier: null,
    where: null,
    ...none,
    badges: ['Your OpenAI plan · Design, Code, Lab, Extensions'],
  })
  assert.deepEqual(summary('meshy/meshy-6'), {
    tier: null,
    where: null,
    badges: [],
    apps: [],
    gone: { could: [{ id: 'runware', name: 'Runware', here: false, way: 'list' }] },
  })

  const run = library.run(`@openrouter/${HAIKU}`)
  const about = within(() => facts(modelOf(HAIKU), reads, run))
  assert.deepEqual(
    { id: about.id, price: about.price, secs: about.secs, efforts: about.efforts },
    { id: run?.id, price: run?.price, secs: 1.2, efforts: modelOf(HAIKU).efforts },
  )
  assert.equal('also' in cardOf(tiny.id), false)

  const places = placesOf(reads.views, library.all())
  assert.deepEqual(
    places.map(({ name, marks }) => [name, marks.length]),
    [
      ['OpenRouter', 1],
      ['My Box', 1],
      ['On your plan', 2],
      ['Nothing', 0],
    ],
  )
  assert.deepEqual(mostUsed(library.all(), reads.month), [HAIKU])
})

test('a model of Studio’s that runs on an account of the person’s', async (t) => {
  const { e, within } = await testModels(t)
  const reads = await within(cardReads)
  const eleven = e.models.library.get('elevenlabs/eleven-v3') as LibraryModel
  for (const [accounts, where, amount, could] of [
    [[], null, 'On your plan', ['ElevenLabs']],
    [['me'], 'ElevenLabs', 'On your plan', undefined],
  ] as const) {
    e.hooks.connections = { accounts: () => [...accounts] } as never
    const row = within(() => card(eleven, reads))
    assert.deepEqual(
      {
        where: row.where,
        badges: row.badges.map(({ name }) => name),
        amount: jobPrice(row).amount,
        could: row.gone?.could.map(({ name }) => name),
      },
      { where, badges: where ? [where] : [], amount, could },
    )
  }
})

test('what 3D makes, here and on an account that lacks a model', async (t) => {
  const home = mkdtempSync(join(tmpdir(), 'models-'))
  t.after(() => rmSync(home, { recursive: true }))
  mkdirSync(join(home, 'extensions/threed'), { recursive: true })
  const missing = ['meshy:meshy@6']
  writeFileSync(join(home, 'extensions/threed/state.json'), JSON.stringify({ missing }))
  const { e, within } = await testModels(t, { home, drivers: {} })
  const refused = async () => {
    const reads = await within(cardReads)
    const rows = e.models.library.all().map((model) => within(() => card(model, reads)))
    return rows.filter(({ threed }) => threed?.refused).map(({ id }) => id)
  }
  assert.deepEqual(await refused(), ['meshy/meshy-6'], 'also while 3D isn’t loaded')
  e.declare(defineStorage({ id: 'threed', kind: 'extension' }))
  assert.deepEqual(await refused(), ['meshy/meshy-6'])

  const reads = await within(cardReads)
  const capture = within(() => card(e.models.library.get(CAPTURE) as LibraryModel, reads))
  const { price, tier, where, gone, badges } = capture
  assert.deepEqual(
    { price, tier, where, gone, badges: badges.length, here: capture.threed?.mac?.here },
    {
      price: { usd: 0, per: 'model' },
      tier: 'free',
      where: `On this ${computer}`,
      gone: undefined,
      badges: capturesHere() ? 1 : 0,
      here: capturesHere(),
    },
  )
  for (const [platform, version, arch, can] of [
    ['darwin', '21.0.0', 'arm64', true],
    ['darwin', '20.6.0', 'arm64', false],
    ['darwin', '23.1.0', 'x64', false],
    ['linux', '25.0.0', 'arm64', false],
  ] as const) {
    assert.equal(capturesHere({ platform, version, arch }), can, `${platform} ${version} ${arch}`)
  }
})

test('whether a model fits in memory', () => {
  const verdict = (bytes: number | null, memory = 16e9) => runsHere(bytes, memory).runs
  assert.deepEqual(
    [null, 0, 7e9, 13e9].map((bytes) => verdict(bytes)),
    ['yes', 'yes', 'tight', 'no'],
  )
  assert.deepEqual([verdict(5, 12), verdict(8, 12)], ['yes', 'tight'], 'exactly half, exactly 0.8')
  assert.equal(runsHere(7e9, 16e9).runsWords, `Runs on this ${computer}, but tight`)
})
