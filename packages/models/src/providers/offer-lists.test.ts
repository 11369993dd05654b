import assert from 'node:assert/strict'
import { test } from 'node:test'
import { ListedPart } from './errors.ts'
import { definition, offer, registryWith } from './fixtures/registry.ts'
import type { Offer } from './types.ts'

/** A connected provider whose reads the test answers one by one. */
async function slowList() {
  const reads: PromiseWithResolvers<Offer[]>[] = []
  const home = registryWith([
    definition('cloud', {
      offers() {
        const read = Promise.withResolvers<Offer[]>()
        reads.push(read)
        return read.promise
      },
    }),
  ])
  const { providers } = home
  const connect = async (offers: Offer[]) => {
    const count = reads.length
    const connecting = providers.connect('cloud', { key: 'the key' })
    while (reads.length === count) await new Promise(setImmediate)
    reads.at(-1)?.resolve(offers)
    return connecting
  }
  await connect([offer('old')])
  const names = (offers: Offer[] = []) => offers.map(({ id }) => id)
  return { ...home, reads, connect, names }
}

test('a list is read once a day, by one read for all', async () => {
  const { providers, reads, clock, names } = await slowList()
  assert.deepEqual(names(await providers.offers('cloud')), ['old'])
  clock.now += 86_400_000
  const lists = [providers.offers('cloud'), providers.offers('cloud', true)]
  reads[1]?.resolve([offer('new')])
  assert.deepEqual((await Promise.all(lists)).map(names), [['new'], ['new']])
  assert.equal(reads.length, 2)
})

test('a part of a list counts for ten minutes', async () => {
  const { providers, reads, clock, names } = await slowList()
  const read = providers.offersSoon('cloud', { fresh: true })
  reads[1]?.reject(new ListedPart('The second page timed out. ', [offer('some')]))
  assert.deepEqual(await read, {
    offers: [offer('some')],
    reading: false,
    part: 'The second page timed out',
  })
  const { state, error } = providers.get('cloud') ?? {}
  const line = 'Couldn’t list all its models: The second page timed out.'
  assert.deepEqual({ state, error }, { state: 'connected', error: line })

  clock.now += 599_999
  await providers.offers('cloud')
  assert.equal(reads.length, 2)
  clock.now++
  const whole = providers.offers('cloud')
  reads[2]?.resolve([offer('all')])
  assert.deepEqual(names(await whole), ['all'])
  assert.equal(providers.get('cloud')?.error, undefined)
})

test('a slow list answers with what is known, and its failure at the next ask', async () => {
  const { providers, reads, names } = await slowList()
  const soon = (fresh = false) => providers.offersSoon('cloud', { fresh, wait: 1 })
  const first = await soon(true)
  assert.deepEqual([names(first.offers), first.reading], [['old'], true])
  reads[1]?.reject(new Error('too slow'))
  await new Promise(setImmediate)
  await assert.rejects(soon(), /too slow/)
  assert.deepEqual(names((await soon()).offers), ['old'], 'it is told once')
  assert.equal(providers.get('cloud')?.error, 'Couldn’t list its models: too slow.')
})

test('what was added stays while only a part is listed, and a file while it is there', async () => {
  const { providers, library, reads } = await slowList()
  const conn = providers.get('cloud')
  assert.ok(conn)
  const ids = ['old', import.meta.filename, '/nowhere/a.gguf'].map(
    (id) => library.add(conn, offer(id)).model.id,
  )
  const gone = () => ids.map((id) => library.get(id)?.gone)
  const part = providers.offers('cloud', true)
  reads[1]?.reject(new ListedPart('the second page timed out', [offer('some')]))
  await part
  assert.deepEqual(gone(), [false, false, false])
  const whole = providers.offers('cloud', true)
  reads[2]?.resolve([offer('some')])
  await whole
  assert.deepEqual(gone(), [true, false, true])
})

test('a model that its list lacks goes once its provider says so', async () => {
  const answers: Record<string, () => boolean> = {
    there: () => true,
    gone: () => false,
    unknown() {
      throw new Error('no answer')
    },
  }
  const { providers, library } = registryWith([
    definition('hub', {
      offers: async () => [offer('other')],
      runs: async (_conn, _ctx, model) => answers[model]?.() ?? false,
    }),
  ])
  const conn = await providers.connect('hub', { key: 'the key' })
  const ids = Object.keys(answers).map((id) => library.add(conn, offer(id)).model.id)
  await providers.offers('hub', true)
  assert.deepEqual(
    ids.map((id) => library.get(id)?.gone),
    [false, true, false],
  )
})

test('a read that the person overtook leaves no trace', async () => {
  const { providers, library, reads, connect, names } = await slowList()
  const conn = providers.get('cloud')
  assert.ok(conn)
  const { model } = library.add(conn, offer('old'))

  const overtaken = providers.offers('cloud', true)
  await providers.offersSoon('cloud', { wait: 1 })
  await connect([offer('old'), offer('more')])
  const row = providers.get('cloud')
  reads[1]?.reject(new Error('an old failure'))
  await assert.rejects(overtaken, /an old failure/)
  assert.deepEqual(providers.get('cloud'), row)
  assert.equal((await providers.offersSoon('cloud')).offers.length, 2)

  const late = providers.offers('cloud', true)
  await connect([offer('old')])
  reads[3]?.resolve([offer('other')])
  assert.deepEqual(names(await late), ['other'])
  assert.deepEqual(names(await providers.offers('cloud')), ['old'])
  assert.equal(library.get(model.id)?.gone, false)
})
