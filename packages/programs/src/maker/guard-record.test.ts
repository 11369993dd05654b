import assert from 'node:assert/strict'
import { symlinkSync } from 'node:fs'
import { dirname } from 'node:path'
import { test } from 'node:test'
import { testHost } from '../test-host.ts'
import { guardRecord } from './guard-record.ts'

test('a maker writes its working files, and nothing of the program’s record', (t) => {
  const { folder, write } = testHost(t)
  write('automation.json', '{}')
  symlinkSync('..', folder.path('up'))
  symlinkSync('automation.json', folder.path('notes.md'))
  const guard = guardRecord('automation.json', (state: { folder: string }) => state.folder)
  const refused = (path: string, name = 'write_file') =>
    guard({ id: '1', name, args: { path } }, { state: { folder: folder.root } }) !== undefined

  const own = ['program.js', 'scripts/runs.py', './assets/logo.svg', 'scripts/files/a.py']
  assert.deepEqual(
    own.filter((path) => refused(path)),
    [],
  )
  const guarded = [
    'automation.json',
    ' ./automation.json',
    'Automation.JSON',
    'state.json',
    'revisions/1.json',
    'runs/run-1.json',
    'files/new/out.txt',
    'scripts/../automation.json',
    folder.path('automation.json'),
    `up/${folder.root.slice(dirname(folder.root).length + 1)}/runs/run-1.json`,
    'notes.md',
  ]
  assert.deepEqual(
    guarded.filter((path) => !refused(path)),
    [],
  )
  assert.equal(
    guard(
      { id: '1', name: 'write_file', args: { path: './state.json' } },
      { state: { folder: folder.root } },
    ),
    "Not run: state.json is the automation's own record. Write program.js, scripts/ or assets/.",
  )
  assert.ok(refused('revisions/1.json', 'edit_file') && refused('state.json', 'delete_file'))
  assert.ok(!refused('automation.json', 'read_file'))
})
