import assert from 'node:assert/strict'
import { test } from 'node:test'
import sharp from 'sharp'
import { picOf } from './friend-check.ts'

async function picture(format: 'jpeg' | 'png' | 'webp', width = 144, height = 144) {
  const create = { width, height, channels: 3 as const, background: '#fff' }
  return sharp({ create }).toFormat(format).toBuffer()
}

/** A small picture that says it is a huge one. */
async function swollen() {
  const jpeg = await picture('jpeg')
  const start = jpeg.indexOf('ffc0', 0, 'hex')
  jpeg.writeUInt16BE(65_000, start + 5)
  jpeg.writeUInt16BE(65_000, start + 7)
  return jpeg
}

for (const [what, made, type, shown] of [
  ['a JPEG', picture('jpeg'), 'jpeg', true],
  ['a PNG', picture('png'), 'png', true],
  ['another kind under a false name', picture('webp'), 'png', false],
  ['markup', Promise.resolve(Buffer.from('<svg onload="alert(1)"/>')), 'svg+xml', false],
  ['a huge PNG in few bytes', picture('png', 2_000, 2_000), 'png', false],
  ['a JPEG that says it is huge', swollen(), 'jpeg', false],
] as const) {
  test(`a friend’s face is ${what}: ${shown ? 'shown' : 'left out'}`, async () => {
    const pic = `data:image/${type};base64,${(await made).toString('base64')}`
    assert.equal(picOf(pic), shown ? pic : undefined)
  })
}
