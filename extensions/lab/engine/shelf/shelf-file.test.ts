import assert from 'node:assert/strict'
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { readShelf, writeShelf } from './shelf-file.ts'

function shelfOf(t: TestContext, text: string) {
  const root = mkdtempSync(join(tmpdir(), 'lab-shelf-'))
  t.after(() => rmSync(root, { recursive: true, force: true }))
  writeFileSync(join(root, 'shelf.json'), text)
  return root
}

const EMPTY = { tools: [], folded: [], off: [] }

for (const [why, json, shelf] of [
  [
    'an old name',
    {
      tools: [{ id: 'shell', added: '2026-01-02' }],
      off: ['shell', 'shell'],
      settings: { shell: { where: 'documents/a' } },
    },
    {
      tools: [{ id: 'terminal', added: '2026-01-02' }],
      folded: [],
      off: ['terminal'],
      settings: { terminal: { where: 'documents/a' } },
    },
  ],
  [
    'what isn’t sound',
    {
      tools: [{ id: 'r' }, 7],
      folded: ['drawers', 'shelf', 'drawers'],
      off: 'r',
      found: { n: '3' },
      ways: { r: { at: '2026-01-02' } },
      settings: { r: { split: 1.2, look: 'blue' }, editor: { tabSize: 3, wrap: true, vim: false } },
      over: { sqlite: { port: 80.5 }, redis: { port: 6379, host: '' } },
    },
    {
      tools: [],
      folded: ['drawers'],
      off: [],
      over: { redis: { port: 6379 } },
      editor: { wrap: true },
    },
  ],
] as const) {
  test(`the Shelf is read sound: ${why}`, (t) => {
    const root = shelfOf(t, JSON.stringify(json))
    assert.deepEqual(readShelf(root), shelf)
    writeShelf(root, readShelf(root))
    assert.deepEqual(readShelf(root), shelf, 'written back it is the same')
  })
}

test('a damaged Shelf reads as empty, and is laid aside before it is written over', (t) => {
  const root = shelfOf(t, '{"tools": [')
  assert.deepEqual(readShelf(root), EMPTY)
  writeShelf(root, { ...EMPTY, off: ['r'] })
  assert.deepEqual(readShelf(root).off, ['r'])
  const aside = readdirSync(root).find((name) => name !== 'shelf.json')
  assert.equal(aside && readFileSync(join(root, aside), 'utf8'), '{"tools": [')
})
