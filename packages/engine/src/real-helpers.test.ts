import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { CatalogueDetection, CodingHelpers } from '#packages/helpers'
import { realHelpers } from './real-helpers.ts'

test('only driven helpers are offered, with the models of the program that was found', async () => {
  const found: Record<string, CatalogueDetection> = {
    codex: { state: 'signed_out', bin: '/bin/codex' },
  }
  const asked: string[] = []
  const rows = [
    { id: 'codex', name: 'Codex', drive: 'driven' },
    { id: 'other', name: 'Other', drive: 'driven' },
    { id: 'claude-code', name: 'Claude Code', drive: 'not_yet' },
  ] as const
  const catalogue = {
    detect: async (id: string) => found[id] ?? { state: 'not_installed' },
    modelsNow: (_: string, program?: string) => ({
      live: false,
      models: program ? [{ id: program, name: '' }] : [],
    }),
    async takes(id: string) {
      asked.push(id)
      throw new Error('it broke')
    },
  } satisfies Partial<CodingHelpers>
  const helpers = realHelpers(catalogue, rows)
  const models = () =>
    helpers.list().map((helper) => [helper.id, helper.models.map(({ id }) => id)])

  assert.deepEqual(models(), [['codex', []]])
  assert.equal(await helpers.detect('codex'), 'signed_out')
  assert.deepEqual([models(), asked], [[['codex', ['/bin/codex']]], ['codex']])
  delete found.codex
  assert.equal(await helpers.detect('codex'), 'not_installed')
  assert.deepEqual(models(), [['codex', []]])
})
