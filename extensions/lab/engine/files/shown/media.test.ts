import assert from 'node:assert/strict'
import { truncateSync, utimesSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { labWith, put } from '../../play/settings/test-lab.ts'
import { aiffToWav } from './aiff-to-wav.ts'
import { rangeOf } from './byte-range.ts'
import { mediaResponse } from './media.ts'

for (const [header, range] of [
  ['bytes=0-', [0, 999]],
  [' bytes=500-5000 ', [500, 999]],
  ['bytes=-100', [900, 999]],
  ['bytes=-5000', [0, 999]],
  ['bytes=999-999', [999, 999]],
  ['bytes=-0', 'bad'],
  ['bytes=1000-', 'bad'],
  ['bytes=5-2', 'bad'],
  ['bytes=0-1,4-5', 'bad'],
  ['bytes=-', 'bad'],
  ['items=0-1', 'bad'],
] as const) {
  test(`of 1,000 bytes, “${header}” is ${range}`, () => {
    const part = typeof range === 'string' ? range : { start: range[0], end: range[1] }
    assert.deepEqual(rangeOf(header, 1000), part)
  })
}

test('nothing is a range of an empty file', () => assert.equal(rangeOf('bytes=0-', 0), 'bad'))

/** 44,100 samples a second in two channels, after a chunk of an odd length. */
function aiff(bits: number, samples: number[], kind = '') {
  const chunk = (id: string, body: Buffer) => {
    const head = Buffer.from(`${id}\0\0\0\0`, 'latin1')
    head.writeUInt32BE(body.length, 4)
    return Buffer.concat([head, body, Buffer.alloc(body.length % 2)])
  }
  const common = Buffer.alloc(18)
  common.writeUInt16BE(2, 0)
  common.writeUInt32BE(samples.length / (bits / 8) / 2, 2)
  common.writeUInt16BE(bits, 6)
  common.write('400eac44', 8, 'hex')
  const sound = Buffer.from([0, 0, 0, 2, 0, 0, 0, 0, 0xee, 0xee, ...samples])
  const form = chunk(
    'FORM',
    Buffer.concat([
      Buffer.from(kind ? 'AIFC' : 'AIFF'),
      chunk('NAME', Buffer.from('odd')),
      chunk('COMM', Buffer.concat([common, Buffer.from(kind)])),
      chunk('SSND', sound),
    ]),
  )
  return form
}

for (const [what, file, format, data] of [
  ['16 bits', aiff(16, [1, 2, 3, 4]), [1, 4, 16], [2, 1, 4, 3]],
  ['24 bits', aiff(24, [1, 2, 3, 4, 5, 6]), [1, 6, 24], [3, 2, 1, 6, 5, 4]],
  ['8 bits', aiff(8, [0, 0xff]), [1, 2, 8], [0x80, 0x7f]],
  ['sowt', aiff(16, [1, 2, 3, 4], 'sowt'), [1, 4, 16], [1, 2, 3, 4]],
  [
    'fl64',
    aiff(64, [0x3f, 0xf0, 0, 0, 0, 0, 0, 0, 0xc0, 0, 0, 0, 0, 0, 0, 0], 'FL64'),
    [3, 8, 32],
    [0, 0, 0x80, 0x3f, 0, 0, 0, 0xc0],
  ],
] as const) {
  test(`an AIFF of ${what} becomes a WAV`, async () => {
    const wav = await aiffToWav(file)
    assert.ok(wav)
    const heads = [wav.toString('latin1', 0, 4), wav.toString('latin1', 36, 40)]
    assert.deepEqual(heads, ['RIFF', 'data'])
    assert.deepEqual([wav.readUInt32LE(4), wav.readUInt32LE(40)], [36 + data.length, data.length])
    assert.deepEqual(
      [20, 32, 34].map((at) => wav.readUInt16LE(at)),
      format,
    )
    assert.deepEqual(
      [24, 28].map((at) => wav.readUInt32LE(at)),
      [44_100, 44_100 * format[1]],
    )
    assert.deepEqual([...wav.subarray(44)], data)
  })
}

test('what isn’t whole or not known stays as it is', async () => {
  const whole = aiff(16, [1, 2, 3, 4])
  const files = [
    Buffer.from('RIFF'),
    aiff(16, [1, 2, 3, 4], 'ima4'),
    whole.subarray(0, 40),
    // So many bits have no room in a WAV.
    Buffer.from(whole.toString('hex').replace('0010400e', 'ffff400e'), 'hex'),
  ]
  for (const file of files) assert.equal(await aiffToWav(file), undefined)
  assert.equal((await aiffToWav(whole.subarray(0, -2)))?.length, 46)
})

test('a file answers with its bytes, an AIFF with those of a WAV', (t) =>
  labWith(t, {}, async (root) => {
    async function read(name: string, range?: string) {
      const path = `documents/${name}`
      const response = await mediaResponse(join(root, path), path, range)
      const fields = ['content-type', 'content-length', 'content-range', 'cache-control']
      const bytes = Buffer.from(await response.arrayBuffer())
      return [response.status, ...fields.map((field) => response.headers.get(field)), bytes.length]
    }
    put(root, 'documents/a.html', 'x'.repeat(1000))
    put(root, 'documents/empty.PNG')
    const page = 'text/html; charset=utf-8'
    assert.deepEqual(await read('a.html'), [200, page, '1000', null, 'no-store', 1000])
    const part = [206, page, '100', 'bytes 900-999/1000', 'no-store', 100]
    assert.deepEqual(await read('a.html', 'bytes=-100'), part)
    const bad = [416, page, null, 'bytes */1000', 'no-store', 0]
    assert.deepEqual(await read('a.html', 'bytes=0-1,4-5'), bad)
    assert.deepEqual(await read('empty.PNG'), [200, 'image/png', '0', null, 'no-store', 0])

    const sound = join(root, 'documents/a.AIFF')
    writeFileSync(sound, aiff(16, [1, 2, 3, 4]))
    const wav = [206, 'audio/wav', '4', 'bytes 44-47/48', 'no-store', 4]
    assert.deepEqual(await read('a.AIFF', 'bytes=44-'), wav)
    const first = await mediaResponse(sound, 'a.aiff')
    // The same size, saved anew.
    writeFileSync(sound, aiff(16, [5, 6, 7, 8]))
    utimesSync(sound, 1, 1)
    const second = await mediaResponse(sound, 'a.aiff')
    const lastOf = async (response: Response) => new Uint8Array(await response.arrayBuffer()).at(-1)
    assert.deepEqual([await lastOf(first), await lastOf(second)], [3, 7])
    writeFileSync(sound, 'no sound')
    assert.deepEqual(await read('a.AIFF'), [200, 'audio/aiff', '8', null, 'no-store', 8])

    truncateSync(sound, 600 * 1024 ** 2)
    await assert.rejects(read('a.AIFF'), {
      status: 413,
      line: /^a\.AIFF is 600 MB, too big to play here \(512 MB at most\)\. Open it on your /,
    })
    await assert.rejects(read('gone.png'), { status: 404 })
  }))
