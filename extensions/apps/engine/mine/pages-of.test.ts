import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { pagesOf } from './pages-of.ts'

test('the home comes first under its extension’s name, and tests are no pages', (t) => {
  const folder = mkdtempSync(join(tmpdir(), 'pages-'))
  t.after(() => rmSync(folder, { recursive: true, force: true }))
  assert.deepEqual(pagesOf(folder, 'Tea'), [])

  mkdirSync(join(folder, 'ui'))
  for (const file of ['old-and_new.tsx', 'index.tsx', 'index.test.tsx', 'all.tsx', 'tea.css']) {
    writeFileSync(join(folder, 'ui', file), '')
  }
  assert.deepEqual(pagesOf(folder, 'Tea'), [
    { file: 'ui/index.tsx', name: 'Tea' },
    { file: 'ui/all.tsx', name: 'All' },
    { file: 'ui/old-and_new.tsx', name: 'Old and new' },
  ])
})
