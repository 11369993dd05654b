import assert from 'node:assert/strict'
import { test } from 'node:test'
import { readShelf } from '../../shelf/shelf-file.ts'
import { keepEditor } from './keep-editor.ts'
import { labWith } from './test-lab.ts'

test('the editor’s settings change together or not at all', (t) =>
  labWith(t, {}, (root) => {
    const all = { vim: false, cursor: 'line', wrap: true, tabSize: 2, fontSize: 11.5 }
    assert.deepEqual(keepEditor({ tabSize: 2, wrap: true }), all)
    for (const [change, line] of [
      [{ cursor: 'block', vim: 'yes' }, 'Vim is one of false, true, not "yes".'],
      [{ tabSize: 3 }, 'The tab size is one of 2, 4, 8, not 3.'],
      [{ cursor: 'block', toString: 1 }, /^“toString” isn’t one of the editor’s settings: vim,/],
      [
        {},
        /^Say which of the editor’s settings to change: vim, cursor, wrap, tabSize or fontSize\.$/,
      ],
      [['vim'], /^Say which/],
      ['vim', /^Say which/],
    ] as const) {
      assert.throws(() => keepEditor(change), { line, status: 400 })
    }
    assert.deepEqual(readShelf(root).editor, { wrap: true, tabSize: 2 })
    keepEditor({ tabSize: 4, wrap: false })
    assert.equal(readShelf(root).editor, undefined)
  }))
