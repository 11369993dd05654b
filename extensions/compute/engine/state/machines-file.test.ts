import assert from 'node:assert/strict'
import { test } from 'node:test'
import { memoryFiles } from '#packages/store'
import type { MachineRow } from '../types/machine.ts'
import { machinesFile } from './machines-file.ts'

test('machines keep their places, and a damaged file is laid aside before it is written over', () => {
  const folder = memoryFiles('/compute')
  const machines = machinesFile(folder)
  const names = () => machines.all().map(({ name }) => name)
  assert.deepEqual(names(), [])

  machines.put(row('m-1', 'Build box'), row('m-2', 'Garden'))
  machines.put(row('m-1', 'Workshop'))
  assert.deepEqual(names(), ['Workshop', 'Garden'])
  machines.del('m-2')
  assert.deepEqual(
    { names: names(), gone: machines.get('m-2') },
    { names: ['Workshop'], gone: undefined },
  )

  const damaged = '{"machines": [{"id": "m-3"'
  folder.writeBytes('machines.json', damaged)
  const afterwards = machinesFile(folder)
  afterwards.put(row('m-4', 'New'))
  const texts = folder.list().map(({ name }) => folder.readBytes(name)?.toString())
  assert.ok(texts.includes(damaged))
  assert.deepEqual(afterwards.all(), [row('m-4', 'New')])
})

function row(id: string, name: string): MachineRow {
  return {
    id,
    provider: 'docker',
    offer: 'docker',
    size: '1-2048-25',
    providerId: `tessary-${id}`,
    name,
    door: 'http://127.0.0.1:50100',
    made: 1_790_000_000_000,
    image: 'an image',
    state: 'running',
    wanted: 'running',
    pair: 'a hash',
  }
}
