import assert from 'node:assert/strict'
import { test } from 'node:test'
import { localSizes, sizeOf } from './sizes.ts'

const HOST = { cpus: 8, memoryMb: 16_384, freeDiskGb: 200 }

test('three shares are offered, then the whole computer', () => {
  const sizes = localSizes(HOST, 'arm64', { cpus: 2, memoryMb: 4096, by: 'Docker' })
  assert.deepEqual(
    sizes.map(({ id, name, note }) => ({ id, name, tooMuch: note?.includes('Docker') ?? false })),
    [
      { id: '1-2048-25', name: '1 CPU · 2 GiB', tooMuch: false },
      { id: '3-4096-50', name: '3 CPUs · 4 GiB', tooMuch: true },
      { id: '4-8192-100', name: '4 CPUs · 8 GiB', tooMuch: true },
      { id: '8-14336-200', name: 'All of this computer', tooMuch: true },
    ],
  )
})

test('a small computer has one size, once', () => {
  const ids = localSizes({ cpus: 1, memoryMb: 1024, freeDiskGb: 1 }, 'x64').map(({ id }) => id)
  assert.deepEqual(ids, ['1-512-1'])
})

for (const [id, why] of [
  ['0-512-1', 'no processor'],
  ['2-100-5', 'too little memory'],
  ['2-4096-0', 'no disk'],
  ['9-4096-50', 'more processors than there are'],
  ['2-16896-50', 'more memory than there is'],
  ['2-4096-201', 'the disk has filled since'],
  ['-1-4096-50', 'not a size'],
] as const) {
  test(`${id} is refused: ${why}`, () =>
    assert.throws(() => sizeOf(id, HOST), { status: 400, line: /has room for now\.$/ }))
}

test('an offered size is taken', () =>
  assert.deepEqual(sizeOf('3-4096-50', HOST), { cpus: 3, memoryMb: 4096, diskGb: 50 }))
