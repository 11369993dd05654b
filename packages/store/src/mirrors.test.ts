import assert from 'node:assert/strict'
import { afterEach, test } from 'node:test'
import { openDatabase } from './database.ts'
import { rows } from './declaration.ts'
import { memoryFiles } from './memory-files.ts'
import { filed, fromOneFile, inOneFile } from './mirrors.ts'
import { Clock } from './seams.ts'
import { makeTable } from './table.ts'
import type { AnyRow } from './types.ts'

afterEach(() => Clock.use(null))

const table = () => makeTable<AnyRow>(openDatabase(), 'notes', rows())

test('a filed row moves with its key and goes with its row', () => {
  const files = memoryFiles('/home')
  const notes = filed(table(), files, (row) => `${row.folder}/${row.id}.json`)
  notes.put({ id: 'a', folder: 'old' })
  notes.put({ id: 'a', folder: 'new' })
  notes.put({ id: 'b', folder: 'new' })
  assert.deepEqual(files.walk(), ['new/a.json', 'new/b.json'])
  assert.deepEqual(files.readJson('new/a.json'), { id: 'a', folder: 'new' })
  notes.del('none')
  notes.del('a')
  assert.deepEqual([files.walk(), notes.count()], [['new/b.json'], 1])
  notes.clear()
  assert.deepEqual([files.walk(), notes.count()], [[], 0])
})

test('a filed row keeps its file where names that differ by case are one', () => {
  const files = memoryFiles('/home')
  const one = (key: string) => key.toLowerCase()
  const caseless = {
    ...files,
    exists: (key: string) => files.exists(one(key)),
    readBytes: (key: string) => files.readBytes(one(key)),
    writeBytes: (key: string, text: string) => files.writeBytes(one(key), text),
    remove: (key: string) => files.remove(one(key)),
  }
  const notes = filed(table(), caseless, (row) => `${row.title}.json`)
  for (const title of ['Notes', 'notes']) notes.put({ id: 'a', title })
  assert.deepEqual(files.readJson('notes.json'), { id: 'a', title: 'notes' })
})

test('filed rows trade their keys', () => {
  for (const together of [true, false]) {
    const files = memoryFiles('/home')
    const notes = filed(table(), files, (row) => `${row.title}.json`)
    const name = (a: string, b: string) => {
      notes.put({ id: 'a', title: a })
      notes.put({ id: 'b', title: b })
    }
    name('one', 'two')
    if (together) notes.batch(() => name('two', 'one'))
    else name('two', 'one')
    assert.deepEqual(files.readJson('two.json'), { id: 'a', title: 'two' })
    assert.deepEqual(files.readJson('one.json'), { id: 'b', title: 'one' })
    notes.del('a')
    assert.deepEqual(files.walk(), ['one.json'])
  }
})

for (const [what, full] of [
  ['throws', undefined],
  ['can’t write its last file', 'c.json'],
] as const) {
  test(`a batch that ${what} changes neither files nor rows`, () => {
    const files = memoryFiles('/home')
    const disk = {
      ...files,
      writeBytes(key: string, text: string) {
        if (key === full) throw new Error('disk full')
        return files.writeBytes(key, text)
      },
    }
    const notes = filed(table(), disk, (row) => `${row.title ?? row.id}.json`)
    for (const id of ['a', 'b']) notes.put({ id })
    const state = () => [notes.all(), files.walk().map((key) => [key, files.readJson(key)])]
    const before = state()
    const work = () =>
      notes.batch(() => {
        notes.put({ id: 'a', title: 'new' })
        notes.del('b')
        notes.put({ id: 'c' })
        if (!full) throw new Error('stopped')
      })
    assert.throws(work, { message: full ? 'disk full' : 'stopped' })
    assert.deepEqual(state(), before)
  })
}

test('one piece of work writes the one file once, at its end', async () => {
  const files = memoryFiles('/home')
  const writes: unknown[] = []
  const counted = {
    ...files,
    writeJson(key: string, value: unknown) {
      writes.push(value)
      return files.writeJson(key, value)
    },
  }
  const notes = inOneFile(table(), counted, 'notes.json')
  for (const id of ['b', 'a', 'c']) notes.put({ id })
  notes.del('c')
  assert.equal(writes.length, 0)
  await null
  assert.deepEqual(writes, [[{ id: 'b' }, { id: 'a' }]])

  notes.put({ id: 'd' })
  notes.flush()
  await null
  assert.equal(writes.length, 2)

  const again = table()
  fromOneFile(again, files, 'notes.json')
  assert.deepEqual(again.all(), [{ id: 'b' }, { id: 'a' }, { id: 'd' }])
  const undone = () =>
    notes.batch(() => {
      notes.clear()
      throw new Error('stopped')
    })
  assert.throws(undone, { message: 'stopped' })
  await null
  assert.deepEqual(files.readJson('notes.json'), [{ id: 'b' }, { id: 'a' }, { id: 'd' }])
  notes.clear()
  assert.deepEqual(files.readJson('notes.json'), [])
})

test('a damaged file of rows is copied aside, and an unreadable one left alone', () => {
  Clock.use({ now: () => 5 })
  const files = memoryFiles('/home')
  const notes = table()
  fromOneFile(notes, files, 'notes.json')
  files.writeBytes('notes.json', '[{"id": "a"')
  assert.throws(() => fromOneFile(notes, { ...files, readBytes: () => null }, 'notes.json'))
  fromOneFile(notes, files, 'notes.json')
  assert.deepEqual([notes.count(), files.walk()], [0, ['notes.json', 'notes.json.damaged-5']])

  const mistyped = '[{"id": "a"}, {"Id": "b"}]'
  files.writeBytes('notes.json', mistyped)
  fromOneFile(notes, files, 'notes.json')
  assert.deepEqual(notes.all(), [{ id: 'a' }])
  assert.equal(files.readBytes('notes.json.damaged-5')?.toString(), mistyped)
})
