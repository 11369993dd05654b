import assert from 'node:assert/strict'
import { test } from 'node:test'
import { realHelpers } from './real-helpers.ts'

test('only driven helpers are offered, with the models of the program that was found', async () => {
  const found: Record<string, { state: string; bin?: string }> = {
    codex: { state: 'signed_out', bin: '/bin/codex' },
  }
  const asked: string[] = []
  const helpers = realHelpers({
    HELPERS: [
      { id: 'codex', name: 'Codex', drive: 'driven' },
      { id: 'other', name: 'Other', drive: 'driven' },
      { id: 'claude-code', name: 'Claude Code', drive: 'opened' },
    ],
    HELPER_LOGOS: {},
    detect: async (id) => found[id] ?? { state: 'not_installed' },
    modelsNow: (_, program) => ({
      live: false,
      models: program ? [{ id: program, name: '' }] : [],
    }),
    drivers: {},
    async takes(id) {
      asked.push(id)
      throw new Error('it broke')
    },
  })
  const models = () =>
    helpers.list().map((helper) => [helper.id, helper.models.map(({ id }) => id)])

  assert.deepEqual(models(), [['codex', []]])
  assert.equal(await helpers.detect('codex'), 'signed_out')
  assert.deepEqual([models(), asked], [[['codex', ['/bin/codex']]], ['codex']])
  delete found.codex
  assert.equal(await helpers.detect('codex'), 'not_installed')
  assert.deepEqual(models(), [['codex', []]])
})
