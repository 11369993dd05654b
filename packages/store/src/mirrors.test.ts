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
    writeJson: (key: string, value: unknown) => files.writeJson(one(key), value),
    remove: (key: string) => files.remove(one(key)),
  }
  const notes = filed(table(), caseless, (row) => `${row.title}.json`)
  for (const title of ['Notes', 'notes']) notes.put({ id: 'a', title })
  assert.deepEqual(files.readJson('notes.json'), { id: 'a', title: 'notes' })
})

test('a row whose file can’t be written isn’t stored', () => {
  const files = memoryFiles('/home')
  const writeJson = () => {
    throw new Error('disk full')
  }
  const notes = filed(table(), { ...files, writeJson }, (row) => row.id)
  assert.throws(() => notes.put({ id: 'a' }), { message: 'disk full' })
  assert.equal(notes.get('a'), null)
})

test('one piece of work writes the one file once, at its end', async () => {
  const files = memoryFiles('/home')
  const written: unknown[] = []
  const counted = {
    ...files,
    writeJson(key: string, value: unknown) {
      written.push(value)
      return files.writeJson(key, value)
    },
  }
  const notes = inOneFile(table(), counted, 'notes.json')
  for (const id of ['b', 'a', 'c']) notes.put({ id })
  notes.del('c')
  assert.equal(written.length, 0)
  await null
  assert.deepEqual(written, [[{ id: 'b' }, { id: 'a' }]])

  notes.put({ id: 'd' })
  notes.flush()
  await null
  assert.equal(written.length, 2)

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

test('a damaged file of rows is moved aside, and an unreadable one left alone', () => {
  Clock.use({ now: () => 5 })
  const files = memoryFiles('/home')
  const notes = table()
  fromOneFile(notes, files, 'notes.json')
  files.writeBytes('notes.json', '[{"id": "a"')
  assert.throws(() => fromOneFile(notes, { ...files, readBytes: () => null }, 'notes.json'))
  fromOneFile(notes, files, 'notes.json')
  assert.deepEqual([notes.count(), files.walk()], [0, ['notes.json.damaged-5']])
})
