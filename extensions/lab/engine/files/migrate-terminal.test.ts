import assert from 'node:assert/strict'
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { labWith, put } from '../play/settings/test-lab.ts'
import { readShelf } from '../shelf/shelf-file.ts'
import { migrateTerminal } from './migrate-terminal.ts'

test('what the shell left is the Terminal’s, once', (t) =>
  labWith(t, {}, (root) => {
    const text = (path: string) => readFileSync(join(root, path), 'utf8')
    put(root, 'scratch/shell/a.sh', 'old')
    put(root, 'scratch/shell/b.sh', 'old')
    put(root, 'scratch/terminal/b.sh', 'new')
    put(root, 'scratch/.closed.json', '{"shell":1,"node":2}')
    put(root, 'shelf.json', '{"settings":{"shell":{"where":"documents/a"}},"off":["jq"]}')
    assert.equal(migrateTerminal(), true)
    assert.deepEqual([text('scratch/terminal/a.sh'), text('scratch/terminal/b.sh')], ['old', 'new'])
    assert.equal(existsSync(join(root, 'scratch/shell')), false)
    assert.deepEqual(JSON.parse(text('scratch/.closed.json')), { terminal: 1, node: 2 })
    assert.doesNotMatch(text('shelf.json'), /shell|jq/)
    assert.deepEqual(readShelf(root).settings, { terminal: { where: 'documents/a' } })
    assert.equal(migrateTerminal(), false)
  }))
