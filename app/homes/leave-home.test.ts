import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { test } from 'node:test'
import type { ComputeDriver, ProviderId } from '#packages/compute-providers'
import { leaveHome } from './leave-home.ts'

const MACHINES = [
  { id: 'a', provider: 'docker', providerId: 'tessary-a' },
  { id: 'b', provider: 'apple-containers', providerId: 'tessary-b' },
  { id: 'c', provider: 'docker', providerId: 'tessary-c' },
  { id: 'unfinished', provider: 'docker', providerId: '' },
]

function driver(id: ProviderId, parts: Partial<ComputeDriver>): ComputeDriver {
  const remove = async (providerId: string) => {
    if (providerId === 'tessary-c') throw new Error('it is stuck')
  }
  return { id, name: id, up: async () => true, remove, ...parts } as ComputeDriver
}

const docker = driver('docker', { idle: async () => ({ said: 'Image removed', freed: 5 }) })
const broken = driver('docker', {
  up: async () => {
    throw new Error('no answer')
  },
})
const asleep = driver('apple-containers', { up: async () => false })

for (const [why, file, drivers, lines] of [
  [
    'a driver that fails stops neither the others nor the removal',
    JSON.stringify({ v: 1, machines: MACHINES }),
    [broken, docker, asleep],
    [
      'docker: no answer',
      'docker: tessary-a removed',
      'docker: tessary-c wasn’t removed: it is stuck',
      'Image removed',
    ],
  ],
  ['a damaged file names no machines', '{"machines": [', [docker], ['Image removed']],
] as const) {
  test(`leaving a home: ${why}`, async (t) => {
    const folder = mkdtempSync(join(tmpdir(), 'tessary-leave-'))
    t.after(() => rmSync(folder, { recursive: true }))
    const path = join(folder, 'extensions/compute/machines.json')
    mkdirSync(dirname(path), { recursive: true })
    writeFileSync(path, file)
    assert.deepEqual(await leaveHome(folder, [...drivers]), lines)
  })
}
