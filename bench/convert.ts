import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import sharp from 'sharp'
import { engine, inEngine, load, mount, PRESS } from '#packages/engine'
import { ffmpeg, run } from '#packages/media'

/*
 * What converting costs beyond the programs that do it: 200 small pictures to WebP beside sharp alone,
 * and the most memory of a GIF, which must not grow with its length.
 */

const PICTURES = 200
const TIMES = 3

const folder = mkdtempSync(join(tmpdir(), 'bench-convert-'))
const e = engine({ home: join(folder, 'home'), quiet: true, env: {} })
try {
  const apps = await load([join(import.meta.dirname, '../extensions/convert')])
  mount(e, apps)
  await inEngine(e, async () => {
    for (const app of apps) await app.start?.(e)
    await comparePictures()
    await compareGifs()
  })
} finally {
  e.close()
  rmSync(folder, { recursive: true, force: true })
}

async function comparePictures() {
  const paths = Array.from({ length: PICTURES }, (_, n) => join(folder, `${n}.jpg`))
  for (const [n, path] of paths.entries()) {
    const background = { r: n, g: 90, b: 120 }
    const noise = { type: 'gaussian', mean: 128, sigma: 20 } as const
    await sharp({ create: { width: 400, height: 300, channels: 3, background, noise } }).toFile(
      path,
    )
  }
  const alone = await fastest(async () => {
    for (const path of paths)
      await sharp(path).rotate().webp({ quality: 86 }).toFile(`${path}.webp`)
  })
  const converted = await fastest(() => convert('convert.make_picture', { paths, to: 'webp' }))
  const ratio = (converted / alone).toFixed(2)
  console.log(
    `${PICTURES} pictures to WebP: ${converted.toFixed(0)} ms, ${ratio} times sharp alone (at most 1.5)`,
  )
}

async function compareGifs() {
  const [short = 0, long = 0] = [await gifOf(10), await gifOf(60)]
  const ratio = (long / short).toFixed(2)
  console.log(`a GIF of 60 s: ${long.toFixed(0)} MB, ${ratio} times that of 10 s (the same)`)
}

/** The most megabytes that ffmpeg held. */
async function gifOf(seconds: number): Promise<number> {
  const film = join(folder, `${seconds}.mp4`)
  const source = ['-f', 'lavfi', '-i', `testsrc2=s=1280x720:d=${seconds}`]
  await run(ffmpeg('-y', ...source, '-pix_fmt', 'yuv420p', film))
  let most = 0
  const watching = setInterval(() => {
    most = Math.max(most, ffmpegMegabytes())
  }, 100)
  await convert('convert.make_video', { path: film, to: 'gif' })
  clearInterval(watching)
  return most
}

function ffmpegMegabytes() {
  const lines = execFileSync('ps', ['-axww', '-o', 'rss=,args='], { encoding: 'utf8' }).split('\n')
  const own = lines.filter((line) => line.includes('ffmpeg') && line.includes(folder))
  return Math.max(0, ...own.map((line) => Number.parseInt(line, 10) / 1000))
}

async function convert(name: string, input: object) {
  const { state, summary } = await e.dispatch(name, { ...input, into: 'beside' }, PRESS)
  if (state !== 'done') throw new Error(summary)
}

async function fastest(work: () => Promise<unknown>): Promise<number> {
  const times: number[] = []
  for (let n = 0; n < TIMES; n++) {
    const start = performance.now()
    await work()
    times.push(performance.now() - start)
  }
  return Math.min(...times)
}
