import assert from 'node:assert/strict'
import { test } from 'node:test'
import { entryOn } from '../models/registry.ts'
import { runReal } from './run-real.ts'
import { type TestAsk, testRun } from './test-run.ts'
import { testServices } from './test-services.ts'

const clip = { seconds: 4, resolution: '720p', aspect: '16:9', audio: true }

for (const [id, via, ask, kind] of [
  ['black-forest-labs/flux.2-pro', 'openrouter', { params: { count: 2, aspect: '1:1' } }, 'image'],
  ['google/veo-3.1-fast', 'openrouter', { task: 'anim', params: clip }, 'video'],
  ['google/veo-3.1-fast', 'runware', { task: 'anim', params: clip }, 'video'],
  ['elevenlabs/eleven-v3', 'elevenlabs', { task: 'read' }, 'audio'],
  ['google/gemini-4-argon', 'openrouter', { task: 'ask' }, 'text'],
] as [string, 'openrouter' | 'runware' | 'elevenlabs', TestAsk, string][]) {
  test(`${id} makes its ${kind} through ${via}`, async (t) => {
    const { folder, here, router } = await testServices(t)
    router.model.otherwise({
      text: 'A chair.',
      usage: { prompt_tokens: 9, completion_tokens: 3, cost: 0.04 },
    })
    const model = entryOn(id, via)
    const { ctx, calls } = testRun(folder, { ...ask, ...(model && { model }) })
    const { outputs, costSource } = await here(() => runReal(ctx))
    assert.ok(outputs.length > 0 && outputs.every((output) => output.kind === kind))
    assert.notEqual(costSource, 'estimate')
    assert.equal(calls.out, 0)
  })
}
