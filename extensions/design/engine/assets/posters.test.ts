import assert from 'node:assert/strict'
import { execFileSync } from 'node:child_process'
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { findOnPath } from '#packages/os'
import { readDesign } from '../folder/design-file.ts'
import { testFolder, writeIn } from '../test-folder.ts'
import { writeAssetList } from './asset-list.ts'
import { takePoster } from './posters.ts'

const ffmpeg = findOnPath('ffmpeg')
const ffprobe = findOnPath('ffprobe')
const skip = ffmpeg && ffprobe ? false : 'ffmpeg isn’t on this computer'

test('a video gets a poster and its length', { skip }, async (t) => {
  const dir = testFolder(t, { 'assets/broken.mp4': 'no film' })
  const film = join(dir, 'assets/100%d.mp4')
  // Half a second: there is no frame after the first second.
  const source = ['-f', 'lavfi', '-i', 'color=c=red:s=3200x1800:r=4:d=0.5']
  execFileSync(ffmpeg ?? '', ['-v', 'error', ...source, '-pix_fmt', 'yuv420p', film])
  const other = join(dir, 'other.ts')
  execFileSync(ffmpeg ?? '', ['-v', 'error', ...source, '-c:v', 'mpeg2video', '-r', '25', other])
  const list = `#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\n${other}\n#EXT-X-ENDLIST\n`
  writeIn(dir, 'assets/list.mp4', list)
  writeAssetList(dir)

  const { e } = await testApp(t)
  const posterOf = (file: string) => inEngine(e, () => takePoster(dir, file))
  assert.deepEqual(
    {
      film: await posterOf('100%d.mp4'),
      broken: await posterOf('broken.mp4'),
      list: await posterOf('list.mp4'),
    },
    { film: true, broken: false, list: false },
  )
  assert.deepEqual(readdirSync(join(dir, '.design/posters')), ['100%d.jpg'])
  const { w, h, secs } = readDesign(dir).assets?.find(({ file }) => file === '100%d.mp4') ?? {}
  assert.deepEqual({ w, h, secs }, { w: 1600, h: 900, secs: 0.5 })
})

test('without ffmpeg there is only the poster that is there', async (t) => {
  const dir = testFolder(t, { 'assets/a.mp4': 'a', 'assets/b.mp4': 'b' })
  writeIn(dir, '.design/posters/b.jpg', 'taken before')
  const before = process.env.FFMPEG
  t.after(() => {
    if (before === undefined) delete process.env.FFMPEG
    else process.env.FFMPEG = before
  })
  process.env.FFMPEG = '/no/ffmpeg'
  const { e } = await testApp(t)
  const posterOf = (file: string) => inEngine(e, () => takePoster(dir, file))
  assert.deepEqual(
    { a: await posterOf('a.mp4'), b: await posterOf('b.mp4') },
    { a: false, b: true },
  )
})
