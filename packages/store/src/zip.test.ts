import assert from 'node:assert/strict'
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { scratchFolder } from './scratch-folder.ts'
import { zipOf } from './scratch-zip.ts'
import { unzipEntry, zipEntries } from './zip.ts'

const TEXT = 'again and again '.repeat(10_000)

/** An archive of a deflated, a stored and an empty entry, changed before it is written. */
function archive(t: TestContext, change: (zip: Buffer) => Buffer = (zip) => zip) {
  const folder = scratchFolder(t)
  const zip = zipOf({ 'build\\bin\\tool': TEXT, stored: TEXT, empty: '' }, ['stored', 'empty'])
  const file = join(folder, 'some.zip')
  writeFileSync(file, change(zip))
  return { file, out: join(folder, 'out') }
}

test('entries come out as they went in', async (t) => {
  const { file, out } = archive(t)
  const entries = zipEntries(file)
  assert.deepEqual(
    entries.map(({ name, method, size }) => [name, method, size]),
    [
      ['build/bin/tool', 8, TEXT.length],
      ['stored', 0, TEXT.length],
      ['empty', 0, 0],
    ],
  )
  for (const entry of entries) {
    await unzipEntry(file, entry, out)
    assert.equal(readFileSync(out, 'utf8'), entry.size ? TEXT : '')
  }
})

test('the longest comment is passed over, the last end record counts', (t) => {
  const { file } = archive(t, (zip) => {
    const whole = Buffer.concat([zip.subarray(-22), zip, Buffer.alloc(65_535, ' ')])
    // What stands before the archive moves all its offsets.
    const end = whole.length - 65_535 - 22
    whole.writeUInt32LE(whole.readUInt32LE(end + 16) + 22, end + 16)
    whole.writeUInt16LE(65_535, end + 20)
    return whole
  })
  assert.equal(zipEntries(file).length, 3)
})

const endOf = (zip: Buffer) => zip.length - 22

for (const [name, change, message] of [
  ['an empty file', () => Buffer.alloc(0), 'it isn’t a zip'],
  ['21 bytes', (zip) => zip.subarray(-22, -1), 'it isn’t a zip'],
  [
    'a ZIP64',
    (zip) => {
      zip.writeUInt16LE(0xffff, endOf(zip) + 10)
      return zip
    },
    'it is a ZIP64, which this doesn’t read',
  ],
  [
    'a list that ends in the middle of a header',
    (zip) => {
      zip.writeUInt32LE(zip.readUInt32LE(endOf(zip) + 12) - 10, endOf(zip) + 12)
      return zip
    },
    'its list of files is broken',
  ],
  [
    'a list longer than the file',
    (zip) => {
      zip.writeUInt32LE(0xfffffff0, endOf(zip) + 12)
      return zip
    },
    'its list of files is broken',
  ],
] as [string, (zip: Buffer) => Buffer, string][]) {
  test(`${name} is refused`, (t) => {
    assert.throws(() => zipEntries(archive(t, change).file), { message })
  })
}

test('an entry that isn’t what the list says fails', async (t) => {
  const { file, out } = archive(t)
  const [tool] = zipEntries(file)
  assert.ok(tool)
  for (const [entry, message] of [
    [{ ...tool, method: 12 }, 'build/bin/tool is packed in a way this doesn’t read (12)'],
    [{ ...tool, offset: 1 }, "build/bin/tool's header is broken"],
    [{ ...tool, size: 7 }, 'build/bin/tool didn’t come out as 7 bytes'],
  ] as const) {
    await assert.rejects(unzipEntry(file, entry, out), { message })
  }
})
