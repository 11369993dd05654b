import assert from 'node:assert/strict'
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { test } from 'node:test'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import type { HelperSession } from '#packages/helpers'
import { fakeHelper } from '#packages/helpers/src/fake.ts'
import type { KeyedJson } from '#packages/store'
import { helpersAtWork } from './helpers-at-work.ts'

test('the next start ends the helpers that a crash left at work, and no others', async (t) => {
  const { e } = await testApp(t)
  const { driver } = fakeHelper([], 'codex')
  const json = new Map<string, unknown>()
  const state = {
    get: (key: string, fallback: unknown) => json.get(key) ?? fallback,
    set: (key: string, value: unknown) => json.set(key, structuredClone(value)),
  } as Pick<KeyedJson, 'get' | 'set'> as KeyedJson
  const start = () => inEngine(e, () => helpersAtWork({ app: 'oven', state }))

  const programs = ['bread', 'cake', 'tea'].map((name) => {
    const words = name === 'tea' ? ['codex', 'something else'] : ['codex', 'app-server']
    const program = spawn(process.execPath, ['-e', 'setInterval(() => {}, 1000)', ...words])
    t.after(() => program.kill())
    const session = { helper: 'codex', pid: program.pid } as HelperSession
    return { name, program, session }
  })
  await Promise.all(programs.map(({ program }) => once(program, 'spawn')))
  const [bread, cake, tea] = programs
  assert.ok(bread && cake && tea)

  const crashed = start()
  for (const { name, session } of [bread, tea]) crashed.note(session, { driver, name })
  crashed.note(cake.session, { driver, name: 'cake' })()

  const next = start()
  const drop = next.note(cake.session, { driver, name: 'cake' })
  assert.deepEqual(await next.endLeft(), ['bread'])
  assert.deepEqual(json.get('helpers'), [{ pid: cake.program.pid, bin: 'codex', name: 'cake' }])
  assert.deepEqual([cake.program.exitCode, tea.program.exitCode], [null, null])
  drop()
  assert.deepEqual(await start().endLeft(), [])
})
