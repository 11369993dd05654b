import assert from 'node:assert/strict'
import { mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { changesOf, snapshot } from './index.ts'

const use = { folder: '/shop', shown: (path: string) => path.replace('/shop/', '') }
const file_path = '/shop/cart.ts'
const edit = (old_string: string, new_string: string, replace_all?: boolean) => ({
  file_path,
  old_string,
  new_string,
  replace_all,
})

for (const [why, tool, input, before, changed] of [
  ['a new file', 'Write', { file_path, content: 'one' }, null, ['+one']],
  ['a file whose old text wasn’t told', 'Write', { file_path, content: 'one' }, undefined, []],
  ['one edit', 'Edit', edit('b', '$&'), 'a\r\nb\r\n', [' a', '-b', '+$&']],
  ['a line taken out', 'Edit', edit('b', ''), 'a\nb\nc', [' a', '-b', ' c']],
  ['text that isn’t there', 'Edit', edit('x', 'y'), 'a\nb', []],
  ['text that stands there twice', 'Edit', edit('a', 'b'), 'a\na', []],
  ['all of a text', 'Edit', edit('a', 'b', true), 'a\na', ['-a', '-a', '+b', '+b']],
  [
    'edits on edits',
    'MultiEdit',
    { file_path, edits: [edit('a', 'b'), edit('b', 'c')] },
    'a',
    ['-a', '+c'],
  ],
  ['a tool that changes nothing', 'Read', { file_path }, 'a', []],
] as const) {
  test(`the change of ${why}`, () => {
    const diffs = changesOf({ ...use, tool, input, before })
    assert.deepEqual(
      diffs.map(({ path, hunks }) => [path, ...hunks.flatMap(({ lines }) => lines)]),
      changed.length ? [['cart.ts', ...changed]] : [],
    )
  })
}

test('a patch without its text is told by the files before and after', (t) => {
  const folder = mkdtempSync(join(tmpdir(), 'diffs-'))
  t.after(() => rmSync(folder, { recursive: true }))
  const write = (name: string, text: string | Buffer) => writeFileSync(join(folder, name), text)
  write('changed.ts', 'one')
  write('gone.ts', 'one')
  write('picture.png', Buffer.from([0x89, 0x50, 0, 0xff]))
  write('large.txt', 'x'.repeat(5_000_000))

  const input = { files: ['changed.ts', 'new.ts', 'gone.ts', 'picture.png', 'large.txt', '.'] }
  const was = snapshot('apply_patch', input, folder)
  assert.deepEqual(was, { 'changed.ts': 'one', 'new.ts': null, 'gone.ts': 'one' })

  write('changed.ts', 'two')
  write('new.ts', 'new')
  rmSync(join(folder, 'gone.ts'))
  const diffs = changesOf({ ...use, tool: 'apply_patch', input, folder, was })
  assert.deepEqual(
    diffs.map(({ path, kind }) => [path, kind]),
    [
      ['changed.ts', 'changed'],
      ['new.ts', 'new'],
      ['gone.ts', 'deleted'],
    ],
  )
})

test('a link to a file of the kernel that never ends is read as empty', {
  skip: process.platform !== 'linux' && 'only Linux has such files',
}, (t) => {
  const folder = mkdtempSync(join(tmpdir(), 'diffs-'))
  t.after(() => rmSync(folder, { recursive: true }))
  symlinkSync('/proc/self/pagemap', join(folder, 'a.txt'))
  assert.deepEqual(snapshot('apply_patch', { files: ['a.txt'] }, folder), { 'a.txt': '' })
})
