import assert from 'node:assert/strict'
import { duplexPair } from 'node:stream'
import { test } from 'node:test'
import { setTimeout as sleep } from 'node:timers/promises'
import { hearChannel } from './channel.ts'

test('long calls don’t pile up: more are heard as these are answered', async () => {
  const [program, engine] = duplexPair()
  program.resume()
  const waiting: (() => void)[] = []
  hearChannel(engine, {
    onLine: (line) => assert.fail(line.slice(0, 99)),
    onEvent: ({ id }, reply) =>
      void waiting.push(() => reply({ t: 'reply', id, ok: true, value: 1 })),
  })
  const call = `${JSON.stringify({ t: 'call', id: 1, args: 'x'.repeat(15_000_000) })}\n`
  for (let n = 0; n < 8; n++) program.write(call)

  while (waiting.length < 5) await sleep(10)
  await sleep(200)
  assert.equal(waiting.length, 5)
  for (const answer of waiting.splice(0)) answer()
  while (waiting.length < 3) await sleep(10)
})
