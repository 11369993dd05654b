import assert from 'node:assert/strict'
import { readdirSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { readDesign } from '../folder/design-file.ts'
import { testFolder, writeIn } from '../test-folder.ts'
import { ensureBase, scaffold } from './scaffold.ts'
import { tidy } from './tidy.ts'

/** Each file with what changes when it is written. */
function stamps(dir: string) {
  const files = readdirSync(dir, { recursive: true, withFileTypes: true })
  return files.map(({ parentPath, name }) => {
    const { ino, mtimeMs } = statSync(join(parentPath, name))
    return `${name} ${ino} ${mtimeMs}`
  })
}

test('a new design is laid out once, and never written again without need', (t) => {
  const dir = testFolder(t)
  scaffold(dir, 'Tea <b>& cake', 'phone-app')
  assert.match(readFileSync(join(dir, 'index.html'), 'utf8'), /<title>Tea b cake<\/title>/)
  const { name, targets } = readDesign(dir)
  assert.deepEqual({ name, targets }, { name: 'Tea <b>& cake', targets: ['phone-app'] })

  tidy(dir)
  const before = stamps(dir)
  scaffold(dir, 'Another name')
  tidy(dir)
  assert.deepEqual(stamps(dir), before)
})

test('laying out keeps what is there', (t) => {
  const own = { 'src/tokens.css': ':root {}', 'design.json': '{ "name": "Shop" }' }
  const dir = testFolder(t, own)
  scaffold(dir, 'New')
  assert.equal(readFileSync(join(dir, 'src/tokens.css'), 'utf8'), own['src/tokens.css'])
  assert.equal(readDesign(dir).name, 'Shop')
})

test('an older base learns once to mirror icons', (t) => {
  const dir = testFolder(t)
  const before = ensureBase(dir)
  writeIn(dir, 'src/base.css', 'body {}\n\n\n')
  assert.deepEqual([before, ensureBase(dir), ensureBase(dir)], [false, true, false])
  assert.match(
    readFileSync(join(dir, 'src/base.css'), 'utf8'),
    /^body \{\}\n\/\*.*svg\[data-mirror\]/s,
  )
})
