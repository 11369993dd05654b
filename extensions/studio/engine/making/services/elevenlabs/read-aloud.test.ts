import assert from 'node:assert/strict'
import { readFileSync } from 'node:fs'
import { test } from 'node:test'
import { testRun } from '../test-run.ts'
import { testServices } from '../test-services.ts'
import { readAloud } from './read-aloud.ts'

test('a text is read by the voice that was asked for, else by the first that came with the account', async (t) => {
  const { folder, here, eleven } = await testServices(t)
  for (const [voice, id, name] of [
    ['mine', 'v-own', 'Mine'],
    ['v-own', 'v-own', 'Mine'],
    ['Nobody', 'v-rachel', 'Rachel'],
  ]) {
    const { ctx } = testRun(folder, { task: 'read', prompt: ' Hello. ', params: { voice } })
    ctx.model.eleven = { model: 'eleven_v3' }
    const { outputs, ...result } = await here(() => readAloud(ctx))
    assert.deepEqual(eleven.readings.pop(), { voice: id, text: 'Hello.', model_id: 'eleven_v3' })
    assert.deepEqual(readFileSync(outputs[0]?.file ?? ''), eleven.sound)
    assert.deepEqual(result, {
      cost: 0,
      costSource: 'plan',
      provider: 'ElevenLabs',
      usage: `6 letters · ${name}`,
    })
  }
})

test('a plan without letters says so, without the key that the service repeats', async (t) => {
  const { folder, here, eleven } = await testServices(t)
  eleven.letters = 3
  const { ctx } = testRun(folder, { task: 'read', prompt: 'Hello.' })
  await assert.rejects(
    here(() => readAloud(ctx)),
    {
      message: 'ElevenLabs: This request exceeds the quota of 3 of ***.',
      status: 401,
      failure: {
        via: 'elevenlabs',
        stage: 'send',
        status: 401,
        message: 'This request exceeds the quota of 3 of ***.',
        code: 'payment_required',
      },
    },
  )
})

test('a page in place of the sound is what ElevenLabs said', async (t) => {
  const { e, folder, here } = await testServices(t)
  const { fetch } = e
  e.fetch = async (url, init) =>
    String(url).includes('text-to-speech')
      ? new Response('Back soon', { headers: { 'content-type': 'text/html' } })
      : fetch(url, init)
  const { ctx } = testRun(folder, { task: 'read', prompt: 'Hello.' })
  await assert.rejects(
    here(() => readAloud(ctx)),
    { message: 'ElevenLabs: Back soon' },
  )
})
