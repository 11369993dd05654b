import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { PillRow } from '#packages/models'
import { answering, groupsOf, lineOf, type ModelList, modelName, pickOf } from './model-choice.ts'

const row = (id: string, name: string, more: Partial<PillRow> = {}): PillRow => ({
  id,
  name,
  maker: { id: 'anthropic', name: 'Anthropic' },
  logo: 'anthropic',
  line: 'Quick answers.',
  efforts: ['low', 'high'],
  price: '',
  group: 'picks',
  ...more,
})

const haiku = row('@openrouter/anthropic/claude-haiku-5.5', 'Claude Haiku 5.5', { effort: 'low' })
const gemma = row('@ollama/gemma4', 'Gemma 4', { group: 'mac', efforts: [], also: ['gemma4:12b'] })
const away = row('anthropic/claude-opus-5.5', 'Claude Opus 5.5', { off: 'Connect OpenRouter' })

const list: ModelList = {
  models: [haiku, gemma, away],
  groups: [
    { id: 'picks', label: 'Our picks' },
    { id: 'mac', label: 'On this computer', fold: true },
  ],
  mostUsed: [haiku.id],
  pick: { model: haiku.id, effort: 'low' },
  remembered: { [haiku.id]: 'high', [gemma.id]: 'high' },
}

test('the person’s pick answers as long as it can', () => {
  for (const [picked, answers] of [
    [undefined, haiku.id],
    [gemma.id, gemma.id],
    [away.id, haiku.id],
    ['@openrouter/gone/model', haiku.id],
  ] as const) {
    assert.equal(answering(list, picked ? { model: picked } : undefined).model, answers)
  }
})

test('a model is picked with the effort last chosen for it, if it takes one', () => {
  assert.deepEqual(
    [haiku, gemma, away].map((one) => pickOf(one, list).effort),
    ['high', undefined, undefined],
  )
  assert.equal(pickOf(haiku, { ...list, remembered: {} }).effort, 'low')
})

test('each model stands once, and what is looked for isn’t folded away', () => {
  const groupsFor = (find: string) =>
    groupsOf(list, find).map(({ id, rows, fold }) => [id, rows.map(({ name }) => name), fold])
  assert.deepEqual(groupsFor(''), [
    ['used', ['Claude Haiku 5.5'], false],
    ['picks', ['Claude Opus 5.5'], false],
    ['mac', ['Gemma 4'], true],
  ])
  assert.deepEqual(groupsFor('GEMMA4 '), [['mac', ['Gemma 4'], false]])
  assert.deepEqual(groupsFor('nothing'), [])
})

test('a model that has left the list is told by the end of its id', () => {
  const ids = [haiku.id, '@openrouter/maker/quill-2', '@ollama/quill:8b', 'Claude Code']
  assert.deepEqual(
    ids.map((id) => modelName(list, id)),
    ['Claude Haiku 5.5', 'quill-2', 'quill:8b', 'Claude Code'],
  )
})

test('a model’s line doesn’t repeat its price', () => {
  assert.equal(lineOf({ line: 'On My Box, free', price: 'free · on My Box' }), undefined)
  assert.equal(lineOf({ line: 'Free answers.', price: 'free · on My Box' }), 'Free answers.')
})
