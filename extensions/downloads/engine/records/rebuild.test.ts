import assert from 'node:assert/strict'
import { mkdtempSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { engine, inEngine } from '#packages/engine'
import { downloads } from '../state/downloads.ts'
import { TALKS, TEA } from './sample-record.ts'

test('the index is made anew from the files, wherever the person moved them', async (t) => {
  const home = mkdtempSync(join(tmpdir(), 'downloads-'))
  t.after(() => rmSync(home, { recursive: true, force: true }))
  async function inHome<Answer>(work: (state: ReturnType<typeof downloads>) => Answer) {
    const e = engine({ home, quiet: true })
    try {
      return await inEngine(e, () => work(downloads()))
    } finally {
      e.close()
    }
  }

  const folder = await inHome(({ rows, follows, files }) => {
    rows.put(TEA)
    rows.put({ ...TEA, id: 'd-milk2', month: '2026/06' })
    follows.put(TALKS)
    return files.root
  })
  renameSync(join(folder, '2026/05/d-tea1.json'), join(folder, '2026/06/d-tea1.json'))
  renameSync(join(folder, 'Follows/Tea talks'), join(folder, 'Follows/Tea'))
  writeFileSync(join(folder, '2026/06/d-other.json'), JSON.stringify(TEA))
  writeFileSync(join(folder, '2026/06/notes.json'), '{"id":"notes","link":"l"}')

  await inHome(({ rows, follows }) => {
    assert.deepEqual(
      rows.all().map(({ id, month }) => `${month}/${id}`),
      ['2026/06/d-milk2', '2026/06/d-tea1'],
    )
    assert.deepEqual(
      follows.all().map(({ name }) => name),
      ['Tea'],
    )
  })
})
