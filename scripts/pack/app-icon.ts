import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import sharp from 'sharp'
import { ROOT } from '../build-files.ts'

const WINDOW = join(ROOT, 'packages/ui/src/window.html')
const TILE = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24">
  <rect x="2.4" y="2.4" width="19.2" height="19.2" rx="4.3" fill="#0c0d0f"/>
</svg>`

/** The window’s own mark on a tile, as the builder takes it for every system. */
export async function drawIcon(file: string): Promise<void> {
  const [, link = ''] =
    /rel="icon" href="data:image\/svg\+xml,([^"]+)"/.exec(readFileSync(WINDOW, 'utf8')) ?? []
  const mark = decodeURIComponent(link).replace(/fill='#\w+'/, "fill='#f2f2f3'")
  const pictureOf = (svg: string, side: number) =>
    sharp(Buffer.from(svg), { density: 3000 }).resize(side).png().toBuffer()
  await sharp(await pictureOf(TILE, 1024))
    .composite([{ input: await pictureOf(mark, 520) }])
    .toFile(file)
}
