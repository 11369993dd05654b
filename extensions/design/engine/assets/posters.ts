import { mkdirSync, renameSync, rmSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { ffmpeg, ffprobe, input, ProcessError, run } from '#packages/media'
import { Ids } from '#packages/store'
import { readDesign } from '../folder/design-file.ts'
import { fileStat, isPlainName, posterOf } from './asset-files.ts'
import { saveAssets, writeAssetList } from './asset-list.ts'
import { sizeOfFile } from './asset-size.ts'

const FRAME_MS = 30_000
const LENGTH_MS = 15_000

/**
 * Takes the picture that stands for a video, and its length. Answers whether there is one; never
 * fails.
 */
export async function takePoster(dir: string, file: string): Promise<boolean> {
  const poster = posterOf(dir, file, '.jpg')
  if (fileStat(poster)) return true
  if (!isPlainName(file)) return false

  const video = join(dir, 'assets', file)
  // Its name can’t be the poster’s until it is whole, nor hold what ffmpeg reads as a pattern.
  const draft = join(dirname(poster), `.${Ids.hex(4)}.jpg`)
  try {
    mkdirSync(dirname(poster), { recursive: true })
    if (!(await drawFrame(video, draft))) return false
    const secs = await secondsOf(video)
    // It may have been taken out meanwhile.
    if (!fileStat(video)) return false
    renameSync(draft, poster)
    noteFacts(dir, file, { ...sizeOfFile(poster), ...(secs && { secs }) })
    return true
  } catch (error) {
    console.error(`design: no poster of ${file}:`, error)
    return false
  } finally {
    rmSync(draft, { force: true })
  }
}

/** The frame after a second, or else the first. */
async function drawFrame(video: string, to: string): Promise<boolean> {
  for (const offset of ['1', '0']) {
    const scaled = ['-frames:v', '1', '-vf', 'scale=min(1600\\,iw):-2', '-q:v', '4']
    const command = ffmpeg('-y', '-ss', offset, ...input(video), ...scaled, to)
    try {
      await run(command, { timeoutMs: FRAME_MS })
      if (fileStat(to)?.size) return true
    } catch (error) {
      // A video that is damaged further on still has its start.
      if (!(error instanceof ProcessError)) throw error
    }
  }
  return false
}

/** Without ffprobe there is only the poster. */
async function secondsOf(video: string): Promise<number | undefined> {
  const lengthArgs = ['-show_entries', 'format=duration', '-of', 'default=nw=1:nk=1']
  const options = { collectStdout: true, timeoutMs: LENGTH_MS }
  const length = await run(ffprobe(...lengthArgs, ...input(video)), options).catch(() => '')
  const secs = Math.round(Number.parseFloat(length) * 10) / 10
  return secs > 0 ? secs : undefined
}

function noteFacts(dir: string, file: string, facts: { w?: number; h?: number; secs?: number }) {
  const { assets = [] } = readDesign(dir)
  if (!assets.some((asset) => asset.file === file)) return
  saveAssets(
    dir,
    assets.map((asset) => (asset.file === file ? { ...asset, ...facts } : asset)),
  )
  writeAssetList(dir)
}
