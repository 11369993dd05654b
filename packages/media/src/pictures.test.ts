import assert from 'node:assert/strict'
import { execFileSync } from 'node:child_process'
import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { readdir, readlink } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { setTimeout } from 'node:timers/promises'
import sharp from 'sharp'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { pictures } from './pictures.ts'
import type { PictureChange } from './types.ts'

const HEIC = join(import.meta.dirname, 'fixtures/upright.heic')

const COLORS = { r: [220, 40, 40], g: [40, 160, 60], b: [50, 60, 200], w: [240, 240, 240] } as const

/** 64 × 48, its quarters red and green above blue and white. */
function quarters() {
  const pixels = Buffer.alloc(64 * 48 * 3)
  for (let at = 0; at < 64 * 48; at++) {
    const [isRight, isLow] = [at % 64 >= 32, at >= 24 * 64]
    const color = isLow ? (isRight ? 'w' : 'b') : isRight ? 'g' : 'r'
    pixels.set(COLORS[color], at * 3)
  }
  return sharp(pixels, { raw: { width: 64, height: 48, channels: 3 } })
}

/** Its size, and the colours of its quarters from the top left, line by line. */
async function look(picture: string | Uint8Array) {
  const { data, info } = await sharp(picture)
    .removeAlpha()
    .raw()
    .toBuffer({ resolveWithObject: true })
  const colorAt = (x: number, y: number) => {
    const at = (Math.floor(y * info.height) * info.width + Math.floor(x * info.width)) * 3
    const isNear = ([, color]: [string, readonly number[]]) =>
      color.every((level, n) => Math.abs(level - (data[at + n] ?? 0)) < 9)
    return Object.entries(COLORS).find(isNear)?.[0] ?? '?'
  }
  const colors = [0.25, 0.75].flatMap((y) => [0.25, 0.75].map((x) => colorAt(x, y)))
  return `${info.width}×${info.height} ${colors.join('')}`
}

/** Its frames have more pixels together than one picture may have. */
function longGif() {
  const size = [0xd0, 0x07, 0xd0, 0x07]
  const frame = [0x21, 0xf9, 4, 0, 10, 0, 0, 0, 0x2c, 0, 0, 0, 0, 1, 0, 1, 0, 0, 2, 2, 0x44, 1, 0]
  const start = [...Buffer.from('GIF89a'), ...size, 0x80, 0, 0, 255, 255, 255, 0, 0, 0]
  return Buffer.from([...start, ...Array.from({ length: 70 }, () => frame).flat(), 0x3b])
}

async function scene(t: TestContext) {
  const folder = mkdtempSync(join(tmpdir(), 'pictures-'))
  const { e } = await testApp(t, undefined, { home: join(folder, 'home') })
  // After the engine’s end, which still writes.
  t.after(() => rmSync(folder, { recursive: true }))
  const out = join(folder, 'out.jpg')
  return { e, folder, out, pictures: inEngine(e, pictures) }
}

test('a picture is turned, flipped, cut and fitted, in this order', async (t) => {
  const { pictures, folder } = await scene(t)
  const png = await quarters().png().toBuffer()
  const turned = await quarters().withMetadata({ orientation: 6 }).png().toBuffer()
  const svg = Buffer.from(
    `<svg xmlns="http://www.w3.org/2000/svg" width="4" height="3">
      <rect width="2" height="3" fill="rgb(220,40,40)"/></svg>`,
  )
  const right = { x: 0.5, y: 0, w: 0.5, h: 1 }
  const small = { width: 32, height: 32 }
  for (const [source, change, seen] of [
    [png, {}, '64×48 rgbw'],
    [turned, {}, '48×64 brwg'],
    [png, { rotate: 90 }, '48×64 brwg'],
    [turned, { rotate: 90, flip: true }, '64×48 bwrg'],
    [png, { crop: right }, '32×48 ggww'],
    [png, { flip: true, crop: right }, '32×48 rrbb'],
    [png, { rotate: 90, flip: true, crop: right, fit: small }, '12×32 bbww'],
    [png, { fit: { width: 500, height: 500 } }, '64×48 rgbw'],
    [svg, { fit: { width: 100, height: 90 }, onto: '#f0f0f0' }, '100×75 rwrw'],
  ] as [Uint8Array, Partial<PictureChange>, string][]) {
    const answer = await pictures.bytes(source, { format: 'png', ...change })
    assert.equal(await look(answer), seen, JSON.stringify(change))
  }

  const large = { dpi: 216, fit: { width: 500, height: 500 } }
  assert.equal(await look(await pictures.bytes(svg, { format: 'png', ...large })), '12×9 r?r?')
  const poster = Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" width="9000" height="6000"/>')
  const { width } = await pictures.facts(await pictures.bytes(poster, { format: 'png', dpi: 216 }))
  assert.equal(width, 9000)

  for (const format of ['jpeg', 'webp', 'avif', 'gif', 'tiff'] as const) {
    const out = join(folder, `out.${format}`)
    const size = await pictures.write(png, out, { format, quality: 95 })
    assert.deepEqual(size, { width: 64, height: 48 })
    assert.equal((await pictures.facts(out)).format, format === 'avif' ? 'heif' : format)
  }
})

test('the photo of an iPhone held upright stands, in its colours', async (t) => {
  const { pictures, out } = await scene(t)
  assert.deepEqual(await pictures.facts(HEIC), {
    width: 48,
    height: 64,
    format: 'heif',
    orientation: 1,
    taken: { clock: Date.UTC(2019, 5, 1, 10), zone: '+02:00' },
  })
  await pictures.write(HEIC, out, { format: 'jpeg', quality: 95 })
  assert.equal(await look(out), '48×64 brwg')
})

test('moving, damaged and grey pictures', async (t) => {
  const { pictures, out } = await scene(t)
  const frames = [quarters(), quarters().rotate(180)].map((frame) => frame.png().toBuffer())
  const gif = await sharp(await Promise.all(frames), { join: { animated: true } })
    .gif({ delay: [100, 250] })
    .toBuffer()
  const facts = await pictures.facts(gif)
  assert.deepEqual([facts.delays, facts.pages], [[100, 250], 2])
  const half = { moving: true, fit: { width: 32, height: 32 } }
  const webp = await pictures.facts(await pictures.bytes(gif, { format: 'webp', ...half }))
  assert.deepEqual([webp.width, webp.height, webp.delays], [32, 24, [100, 250]])
  const long = await pictures.bytes(longGif(), { format: 'webp', ...half })
  assert.equal((await pictures.facts(long)).width, 32)
  const second = await pictures.bytes(gif, { page: 1, format: 'png' })
  assert.equal(await look(second), '64×48 wbgr')

  const jpeg = await quarters().resize(640, 480).jpeg().toBuffer()
  const cut = jpeg.subarray(0, jpeg.length * 0.7)
  assert.match(await look(await pictures.bytes(cut, { format: 'png' })), /^640×480 rg/)
  await assert.rejects(pictures.write(Buffer.from('no picture'), out, { format: 'jpeg' }))
  assert.ok(!existsSync(out))

  const levels = await pictures.grey(jpeg, { width: 2, height: 2 })
  assert.equal(levels.length, 4)
  assert.equal(Math.max(...levels), levels[3])
})

const isLinux = process.platform === 'linux'

test('a pipe in a picture’s place holds nothing up', { skip: !isLinux }, async (t) => {
  const { pictures, folder } = await scene(t)
  const pipe = join(folder, 'pipe.png')
  execFileSync('mkfifo', [pipe])
  await assert.rejects(pictures.facts(pipe), /no plain file/)
})

test('a picture that ends the process fails alone', { skip: !isLinux }, async (t) => {
  const { e, pictures, folder } = await scene(t)
  const jpeg = join(folder, 'in.jpg')
  writeFileSync(jpeg, await quarters().resize(800, 600).jpeg().toBuffer())
  const going = [1, 2].map((n) =>
    pictures.write(jpeg, join(folder, `${n}.avif`), { format: 'avif' }),
  )
  const killed = async () => {
    const pids = (await readdir('/proc')).filter((name) => Number(name) > 0)
    const folders = pids.map((pid) => readlink(`/proc/${pid}/cwd`).catch(() => ''))
    const places = await Promise.all(folders)
    const own = pids.filter((_, at) => places[at]?.startsWith(e.store.paths.temp))
    for (const pid of own) process.kill(Number(pid), 'SIGKILL')
    return own.length > 0
  }
  while (!(await killed())) await setTimeout(50)
  assert.equal((await Promise.all(going)).length, 2)
})
