import assert from 'node:assert/strict'
import { test } from 'node:test'
import { testApp } from '#packages/engine/test-app.ts'
import { modelOf, seesPictures } from './chat-model.ts'
import { EFFORTS_KEY, withMemory } from './picker.ts'

const LUNA = '@openrouter/openai/gpt-5.6-luna'

test('a chat’s model is known by its name and by what it takes', async (t) => {
  const { e } = await testApp(t)
  assert.deepEqual(modelOf(e, LUNA), {
    name: 'GPT-5.6 Luna',
    logo: 'openai',
    provider: 'OpenRouter',
  })
  assert.equal(seesPictures(e, LUNA), true)
  assert.deepEqual([modelOf(e, 'x/y'), seesPictures(e, 'x/y')], [undefined, false])
})

test('the picker remembers the thinking of its model, where the model offers it', async (t) => {
  const { e } = await testApp(t)
  const picked = async () => (await withMemory(e)).pick
  assert.deepEqual(await picked(), { model: LUNA })
  e.store.settings.set(EFFORTS_KEY, { [LUNA]: 'high' })
  assert.deepEqual(await picked(), { model: LUNA, effort: 'high' })
  e.store.settings.set(EFFORTS_KEY, { [LUNA]: 'max' })
  assert.deepEqual(await picked(), { model: LUNA })
})
