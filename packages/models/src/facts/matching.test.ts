import assert from 'node:assert/strict'
import { test } from 'node:test'
import { aliasOf, keyOf, modelIndex } from './matching.ts'
import { runId, runParts } from './run-id.ts'

for (const [key, ...names] of [
  ['qwen38b', 'Qwen/Qwen3-8B-Instruct-GGUF', 'qwen/qwen3-8b', 'qwen3:8b'],
  ['gemma34b', 'gemma-3-4b-it-q4_k_m', 'google/gemma-3-4b-it', 'gemma3:4b-it-q8_0'],
  ['claudesonnet4', 'claude-sonnet-4-20250514', 'claude-sonnet-4@20250514'],
  ['gpt55', 'gpt-5.5-2026-04-23', ' openai/GPT-5.5 '],
  ['qwen3', 'qwen3:latest'],
  ['llama323b', 'meta-llama/llama-3.2-3b-instruct', 'Llama-3.2-3B-Instruct-4bit'],
  ['italic', 'italic'],
] as const) {
  test(`one model under each of its names: ${key}`, () => {
    assert.deepEqual(
      names.map(keyOf),
      names.map(() => key),
    )
  })
}

test('a name means one of the models that stand side by side, or none', () => {
  const ids = ['gpt-5-chat', 'gpt-5', 'tall-chat', 'tall-instruct', 'wide-gguf', 'wide-4bit']
  const models = ids.map((id) => ({ id, name: id.replace('-chat', '') }))
  const modelNamed = modelIndex(models, () => 'text')
  for (const [name, id] of [
    ['openai/gpt-5', 'gpt-5'],
    ['gpt-5-2025-08-07', 'gpt-5'],
    ['gpt-5-chat-latest', 'gpt-5-chat'],
    ['acme/tall', undefined],
    ['acme/wide', 'wide-gguf'],
    ['模型', undefined],
  ] as const) {
    assert.equal(modelNamed('text', name)?.id, id, name)
  }
  assert.equal(modelNamed('image', 'gpt-5'), undefined)
})

test('a provider’s own name is found in any case, and no name of another provider', () => {
  assert.equal(aliasOf('ollama', 'Qwen3:Latest'), 'qwen/qwen3-8b')
  assert.equal(aliasOf('apple', 'qwen3:latest'), undefined)
  assert.equal(aliasOf('constructor', 'name'), undefined)
})

test('a run id splits into what it was made of; the model keeps its slashes and marks', () => {
  for (const model of ['anthropic/claude-sonnet-5.5', '~zizizeru/jev-latest', 'qwen3:8b']) {
    assert.deepEqual(runParts(` ${runId('my-server2', model)} `), { provider: 'my-server2', model })
  }
  for (const other of ['anthropic/claude-sonnet-5.5', '@Openrouter/a/b', '@openrouter/', '@a']) {
    assert.equal(runParts(other), undefined, other)
  }
})
