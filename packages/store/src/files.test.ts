import assert from 'node:assert/strict'
import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { after, test } from 'node:test'
import { freeName } from '#packages/os'
import { diskFiles } from './disk-files.ts'
import { memoryFiles } from './memory-files.ts'

const scratch = mkdtempSync(join(tmpdir(), 'store-files-'))
after(() => rmSync(scratch, { recursive: true, force: true }))

for (const [build, make] of [
  ['disk', (name: string) => diskFiles(join(scratch, name))],
  ['memory', (name: string) => memoryFiles(join('/nowhere', name))],
] as const) {
  test(`${build}: what was written is found, listed and removed by its key`, () => {
    const files = make('notes')
    assert.deepEqual([files.list(), files.walk(), files.readJson('a.json')], [[], [], null])

    assert.equal(files.writeJson('b/a.json', { a: 1, none: undefined }), files.path('b/a.json'))
    files.writeBytes('b/deep/é.txt', 'é')
    files.writeBytes('a', Uint8Array.of(1, 2))
    files.writeBytes('B', 'nope')
    assert.equal(files.readBytes('b/a.json')?.toString(), '{\n  "a": 1\n}\n')
    assert.deepEqual(files.readJson('b/a.json'), { a: 1 })
    assert.deepEqual([files.readJson('B'), files.readJson('b')], [null, null])
    assert.deepEqual(files.readBytes('a'), Buffer.of(1, 2))

    assert.deepEqual(files.list(''), [
      { name: 'B', dir: false },
      { name: 'a', dir: false },
      { name: 'b', dir: true },
    ])
    assert.deepEqual(files.walk(), ['B', 'a', 'b/a.json', 'b/deep/é.txt'])
    assert.deepEqual(files.walk('b'), ['b/a.json', 'b/deep/é.txt'])
    assert.deepEqual(files.at('b').walk(), ['a.json', 'deep/é.txt'])

    files.remove('b')
    files.remove('b')
    assert.deepEqual([files.exists('b'), files.walk()], [false, ['B', 'a']])
    assert.throws(() => files.readBytes('../secret'), /can’t be used as a key/)
  })

  test(`${build}: a move takes all that lies below and overwrites nothing`, () => {
    const files = make('moves')
    const outside = make('outside')
    files.writeBytes('from/deep/a', 'a')
    files.writeBytes('taken/a', 'kept')
    assert.throws(() => files.move('from', 'taken'), { message: '"taken" is there already' })
    files.move('from', 'new/to')
    assert.deepEqual(files.walk(), ['new/to/deep/a', 'taken/a'])

    const away = outside.path('far/away')
    files.moveOut('new/to', away)
    assert.deepEqual(files.walk(), ['taken/a'])
    if (build === 'disk') assert.equal(readFileSync(join(away, 'deep/a'), 'utf8'), 'a')
    assert.throws(() => files.moveOut('taken/a', files.path('taken')), /is there already/)
  })
}

test('disk: a file or a folder moves out to the name that was kept free for it', () => {
  const files = diskFiles(join(scratch, 'leaving'))
  const trash = diskFiles(join(scratch, 'trash'))
  mkdirSync(trash.root)
  for (const text of ['first', 'second']) {
    files.writeBytes('a.txt', text)
    files.moveOut('a.txt', freeName(trash.root, 'a.txt'))
    files.writeBytes('b/c', text)
    files.moveOut('b', freeName(trash.root, 'b', 'folder'))
  }
  assert.deepEqual(trash.walk(), ['a 2.txt', 'a.txt', 'b 2/c', 'b/c'])
  assert.equal(trash.readBytes('a 2.txt')?.toString(), 'second')
  assert.deepEqual(files.list(), [])
})

test('memory: views on one map see each other’s files', () => {
  const map = new Map()
  memoryFiles('/home/work', map).writeBytes('a/b', 'x')
  const home = memoryFiles('/home', map)
  home.moveOut('work/a', '/trash/a')
  assert.deepEqual([home.walk(), memoryFiles('/trash', map).walk()], [[], ['a/b']])
})

test('disk: drafts, Finder files and what a link to a folder holds stay out of a walk', () => {
  const files = diskFiles(join(scratch, 'hidden'))
  files.writeBytes('deep/a', 'a')
  for (const name of ['a.12.0.tmp', '.DS_Store']) writeFileSync(files.path(`deep/${name}`), '')
  symlinkSync(scratch, files.path('link'))
  assert.deepEqual(files.walk(), ['deep/a', 'link'])
})

test('disk: what a link to a device holds isn’t read', { timeout: 20_000 }, () => {
  const files = diskFiles(join(scratch, 'devices'))
  files.writeBytes('a', 'a')
  symlinkSync('/dev/zero', files.path('zero'))
  symlinkSync(files.path('a'), files.path('to-a'))
  assert.deepEqual([files.readBytes('zero'), files.readJson('zero')], [null, null])
  assert.equal(`${files.readBytes('to-a')}`, 'a')
})

test('disk: a replaced file keeps its mode, and a failed write leaves no draft', () => {
  const files = diskFiles(join(scratch, 'modes'))
  const script = files.writeBytes('run.sh', 'old')
  chmodSync(script, 0o770)
  files.writeBytes('run.sh', 'new')
  assert.equal(statSync(script).mode & 0o777, 0o770)

  mkdirSync(files.path('folder/full'), { recursive: true })
  assert.throws(() => files.writeBytes('folder', 'text'))
  assert.deepEqual(readdirSync(files.root), ['folder', 'run.sh'])
})

test('disk: a folder can move to another file system', () => {
  const other = ['/dev/shm', '/run', '/var/tmp', tmpdir()].find(
    (path) => existsSync(path) && statSync(path).dev !== statSync(scratch).dev,
  )
  const away = mkdtempSync(join(other ?? scratch, 'store-files-'))
  try {
    const files = diskFiles(join(scratch, 'near'))
    files.writeBytes('from/deep/a', 'a')
    files.moveOut('from', join(away, 'to'))
    assert.deepEqual([diskFiles(away).walk(), files.walk()], [['to/deep/a'], []])
  } finally {
    rmSync(away, { recursive: true })
  }
})
