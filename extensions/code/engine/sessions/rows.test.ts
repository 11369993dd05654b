import assert from 'node:assert/strict'
import { join } from 'node:path'
import { test } from 'node:test'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { code } from '../bound.ts'
import type { CodeSession } from '../types.ts'
import { recOf } from './rows.ts'

test('sessions of earlier versions read in today’s form', async (t) => {
  const { e } = await testApp(t, join(import.meta.dirname, '../..'))
  const turns = [
    { run: 'r1', task: 't1' },
    { run: 'r2', task: 't2' },
  ]
  const old = { id: 'code-1', project: 'shop', state: 'thinking', turns }
  const session = inEngine(e, () => {
    code().sessions.put(old as unknown as CodeSession)
    return recOf('code-1')
  })
  assert.deepEqual(
    { state: session.state, turns: session.turns, run: session.run, task: session.task },
    { state: 'done', turns: 2, run: 'r2', task: 't2' },
  )
})
