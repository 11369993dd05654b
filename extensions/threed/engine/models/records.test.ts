import assert from 'node:assert/strict'
import { existsSync, mkdtempSync, renameSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { engine, inEngine } from '#packages/engine'
import type { ThreedModel } from '../types/model.ts'
import { allModels, changeModel, dropModel, getModel, mustModel, newModel } from './records.ts'
import { threed } from './threed.ts'

test('models of one name have folders of their own, and go with them', async (t) => {
  const home = mkdtempSync(join(tmpdir(), 'threed-'))
  const e = engine({ home, quiet: true })
  t.after(() => {
    e.close()
    rmSync(home, { recursive: true, force: true })
  })
  await inEngine(e, () => {
    const from = { kind: 'words', words: 'a chair' } as const
    const [first, second] = [newModel({ name: 'Chair', from }), newModel({ name: 'Chair', from })]
    assert.deepEqual([first.folder, second.folder], ['Chair', 'Chair 2'])
    assert.equal(getModel(`threed:${first.id}`)?.id, first.id)

    changeModel(first.id, ({ cost }) => ({ cost: cost + 0.06, state: 'ready' }))
    assert.equal(mustModel(first.id).cost, 0.06)
    const { files } = threed()
    files.writeBytes('Chair/v1.glb', 'glTF')
    renameSync(files.path('Chair'), files.path('Red chair'))
    changeModel(first.id, () => ({ card: 1 }))
    assert.deepEqual([mustModel(first.id).folder, files.exists('Chair')], ['Red chair', false])

    // The place of one that was removed, as people tidy up.
    files.remove('Chair 2')
    renameSync(files.path('Red chair'), files.path('Chair 2'))
    changeModel(second.id, () => ({ card: 2 }))
    assert.deepEqual(
      [first.id, second.id].map((id) => mustModel(id).folder),
      ['Chair 2', 'Chair'],
    )
    assert.equal((files.readJson('Chair 2/model.json') as ThreedModel).id, first.id)

    renameSync(files.path('Chair 2'), files.path('Old chair'))
    dropModel(first.id)
    assert.equal(existsSync(files.path('Old chair')), false)
    assert.deepEqual(
      allModels().map(({ folder }) => folder),
      ['Chair'],
    )
    assert.throws(() => mustModel(first.id), { status: 404 })
  })
})
