import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, truncateSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { diskFiles, memoryFiles } from '#packages/store'
import { bytesOf, fileTexts, workingFiles } from './working-files.ts'

test('only the program, its scripts and their assets are working files, and never through a link', (t) => {
  const folder = mkdtempSync(join(tmpdir(), 'program-'))
  t.after(() => rmSync(folder, { recursive: true }))
  for (const path of [
    'program.js',
    'automation.json',
    'files/a.py',
    'scripts/deep/a.py',
    'assets/a.txt',
    'assets/node_modules/c.js',
    'scripts/.cache/b.py',
    'scripts/__pycache__/a.pyc',
    'scripts/x/node_modules/c.js',
  ]) {
    mkdirSync(join(folder, path, '..'), { recursive: true })
    writeFileSync(join(folder, path), path)
  }
  symlinkSync(join(folder, 'automation.json'), join(folder, 'scripts/record.json'))
  // More than a text can hold, but nothing on the disk.
  writeFileSync(join(folder, 'scripts/model.bin'), '')
  truncateSync(join(folder, 'scripts/model.bin'), 2 ** 30)

  assert.deepEqual(workingFiles(diskFiles(folder)), {
    'program.js': 'program.js',
    'scripts/deep/a.py': 'scripts/deep/a.py',
    'assets/a.txt': 'assets/a.txt',
  })
})

test('a program that is kept in memory has working files too', () => {
  const folder = memoryFiles('/nowhere')
  const files = { 'program.js': 'out(1)', 'scripts/a.py': 'print(1)' }
  for (const [path, text] of Object.entries(files)) folder.writeBytes(path, text)
  assert.deepEqual(workingFiles(folder), files)
})

test('what is no text is held to the byte, and shown without one', () => {
  const folder = memoryFiles('/nowhere')
  const picture = Buffer.from('89504e470d0a1a0a00ff', 'hex')
  folder.writeBytes('scripts/logo.png', picture)
  folder.writeBytes('scripts/a.py', '\ufeffprint("é")')
  // As a revision keeps them.
  const files = JSON.parse(JSON.stringify(workingFiles(folder)))
  assert.deepEqual(bytesOf(files['scripts/logo.png']), picture)
  assert.deepEqual(fileTexts(files), {
    'scripts/a.py': '\ufeffprint("é")',
    'scripts/logo.png': null,
  })
})
