import assert from 'node:assert/strict'
import { cpSync } from 'node:fs'
import { type TestContext, test } from 'node:test'
import { declareAt, glyphProblem, inEngine, local, server } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { assetPath } from '#packages/store'
import { lookOf } from '../../engine/checks/look-of.ts'
import { screenOf } from '../../engine/checks/screen-of.ts'
import { typesOf } from '../../engine/checks/types-of.ts'
import { testFolder } from '../../engine/test-folder.ts'
import { EXAMPLE, PANTRY } from './sources.ts'

/** An example as if a model had written it: checked, then on. */
async function start(t: TestContext, id: string, example: string) {
  const folder = testFolder(t, {})
  cpSync(assetPath(example), folder, { recursive: true })
  const declared = await declareAt(folder, { id })
  assert(declared.ok, JSON.stringify(declared))
  assert.equal(glyphProblem(String(declared.manifest.identity?.logo)), undefined)
  assert.deepEqual(await typesOf(folder), { ok: true })
  assert.deepEqual(await lookOf(folder), { ok: true })
  const screen = await screenOf(folder, id)
  assert.deepEqual(screen, { ok: true, exports: ['Shelf', 'Side', 'default'] })

  const { e, add } = await testApp(t, assetPath('extensions/apps'))
  const mine = inEngine(e, () => local(e, { emit() {} }))
  const view = await mine.start(id, folder, id, declared.manifest)
  assert.deepEqual([view.state, view.left], ['on', []])

  const door = server(e, { token: 'a token', apps: [{ ...mine, id: 'mine' }] })
  return {
    add,
    async press(name: string, input: object = {}) {
      const { data } = await e.dispatch(name, input, { origin: 'button', user: true })
      return data as Record<string, string>
    },
    async read(route: string) {
      const answer = await door.request(`/mine/${id}${route}`, {
        headers: { authorization: 'Bearer a token' },
      })
      return answer.json()
    },
  }
}

test('Hello keeps greetings', async (t) => {
  const { press, read } = await start(t, 'hello', EXAMPLE)
  assert.deepEqual(await read('/greetings'), [])
  const first = await press('hello.add_greeting', { words: ' Good\nmorning ' })
  const second = await press('hello.add_greeting', { words: 'Good night' })
  assert.equal(first.words, 'Good\nmorning')
  assert.deepEqual(await read('/greetings'), [second, first])
})

test('Pantry’s own agent puts in what was bought', async (t) => {
  const { add, press, read } = await start(t, 'pantry', PANTRY)
  const rice = { name: 'pantry.add_item', args: { name: 'Rice', amount: 'a bag' } }
  const answers = [{ calls: [{ id: 'c1', name: 'call', args: rice }] }, { text: 'Rice is in.' }]
  add('models.make_text', () => ({ data: answers.shift() }))

  const words = { session: 'home', text: 'I bought rice', model: '@openrouter/a/b' }
  const { said } = await press('pantry.make_answer', words)
  assert.equal(said, 'Rice is in.')
  const [item] = await read('/items')
  assert.deepEqual([item.name, item.amount], ['Rice', 'a bag'])
  await press('pantry.add_item', { name: 'rice', amount: 'half' })
  assert.deepEqual(await read('/items'), [{ ...item, amount: 'half' }])
  const { turns } = await read('/talk?session=home')
  assert.equal(turns[0].state, 'done')
})
