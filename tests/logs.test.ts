import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Card } from '#packages/contracts'
import { openaiServer } from './fakes/openai-server.ts'
import { settle, startEngine } from './running-engine.ts'
import { scratchHome } from './scratch-home.ts'

interface Opened {
  run: { id: string; app: string; result: string; model?: { name: string } }
  by: { kind: string }
  interrupted?: { line: string; again: boolean }
}

test('Logs tells of a chat’s turns, of the calls that failed in them, and of a crash', async (t) => {
  const server = await openaiServer()
  t.after(server.close)
  const home = scratchHome()
  await settle(home, (e) =>
    e.models.providers.connect('address', { address: server.address, name: 'My Box' }),
  )
  const { ask, listen, kill } = await startEngine(t, home)
  const events = await listen()
  const hangs = { text: 'Well', hangs: true }
  server.script({ calls: [{ name: 'call', arguments: { name: 'zz.none' } }] }, hangs)
  await ask('POST', '/requests', { text: 'Do it', model: '@my-box/org/tiny' })
  await events.next('app', { app: 'logs', what: 'failures' })
  await server.asked(2)

  const { body } = await ask<Card>('POST', '/functions/logs.read_failures', {})
  assert.equal(body.summary, '1 call failed, 0 of them got round; the most: zz.none (1).')
  const { body: day } = await ask<{ runs: Opened['run'][] }>('GET', '/logs/today')
  const [{ id, app, result, model } = { id: '' }] = day.runs
  assert.deepEqual(
    { app, result, name: model?.name },
    { app: 'chat', result: 'working', name: 'tiny' },
  )
  assert.equal((await ask('POST', `/logs/run/${id}/again`)).status, 403)

  await kill()
  const next = await startEngine(t, home)
  const { body: opened } = await next.ask<Opened>('GET', `/logs/run/${id}`)
  assert.deepEqual(
    { result: opened.run.result, kind: opened.by.kind },
    { result: 'stopped', kind: 'you' },
  )
  const line = 'Interrupted: the Tessary restarted. Nothing else was lost.'
  assert.deepEqual(opened.interrupted, { line, again: false })
  const again = await next.ask('POST', `/logs/run/${id}/again`)
  assert.equal(again.body.line, 'This can’t be done again from Logs.')
})
