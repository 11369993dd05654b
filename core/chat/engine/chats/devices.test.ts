import assert from 'node:assert/strict'
import { test } from 'node:test'
import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { engine } from '#packages/engine'
import { deviceOfThread, devicesOf, whereOf } from './devices.ts'

const mac = { id: 'mac', name: 'Mac', form: 'macbook' }
const mini = { id: 'mini', name: 'Mini' }

test('the devices are read once, and again after a change', async (t) => {
  const e = engine({ memory: true, quiet: true, env: {} })
  t.after(() => e.close())
  const devices = devicesOf(e)
  assert.deepEqual(await devices.load(), { work: [], on: [] })
  assert.equal(devices.now(), undefined)

  let reads = 0
  let reading = Promise.withResolvers<void>()
  e.add(
    defineFunction({
      name: 'tessary.read_devices',
      tier: 'tool',
      says: 'The devices',
      input: z.object({}),
      effect: ['reads'],
      story: { doing: () => 'Looking', done: () => 'Looked' },
      async run() {
        reads++
        await reading.promise
        return { data: { here: mac, work: [mac, mini, { id: 'nameless' }], on: ['mini', 7] } }
      },
    }),
  )
  const overtaken = devices.load()
  const shared = devices.load()
  e.events.emit({ kind: 'app', app: 'tessary', what: 'devices' })
  e.events.flush()
  reading.resolve()
  const expected = { here: mac, work: [mac, mini], on: ['mini'] }
  assert.deepEqual(
    { overtaken: await overtaken, shared: await shared, reads },
    { overtaken: expected, shared: expected, reads: 1 },
  )
  assert.equal(devices.now(), undefined, 'a change came while it was read')

  reading = Promise.withResolvers()
  reading.resolve()
  await devices.load()
  assert.deepEqual([devices.now(), reads], [expected, 2])
})

test('a chat runs on the device that it keeps, while that one is there', () => {
  const devices = { here: mac, work: [mac, mini], on: [] }
  assert.deepEqual(deviceOfThread({ device: mini }, devices), { ...mini, here: false })
  assert.deepEqual(deviceOfThread({ device: mini }, { ...devices, work: [mac] }), {
    ...mac,
    here: true,
  })
  assert.equal(deviceOfThread({ device: mini }, { work: [mini], on: [] }), undefined)

  const { pick, says } = whereOf(devices, 'mini')
  assert.deepEqual(
    [pick.form, pick.rows.map(({ id }) => id), says],
    ['picked', ['mini', 'mac'], true],
  )
  assert.deepEqual(whereOf(devices).pick.rows.length, 1, 'other devices are offered only when kept')
  assert.deepEqual(whereOf({ work: [], on: [] }), {
    pick: { form: 'hidden', rows: [] },
    says: false,
  })
})
