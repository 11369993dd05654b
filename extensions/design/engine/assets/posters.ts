import { mkdirSync, renameSync, rmSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { cleanEnv } from '#packages/os'
import { runProcess } from '#packages/sandbox'
import { Ids } from '#packages/store'
import { readDesign } from '../folder/design-file.ts'
import { fileStat, isPlainName, posterOf } from './asset-files.ts'
import { saveAssets, writeAssetList } from './asset-list.ts'
import { sizeOfFile } from './asset-size.ts'

const FRAME_MS = 30_000
const LENGTH_MS = 15_000

/**
 * Takes the picture that stands for a video, and its length. Answers whether there is one; never
 * fails. Either program may be missing.
 */
export async function takePoster(
  dir: string,
  file: string,
  ffmpeg?: string | null,
  ffprobe?: string | null,
): Promise<boolean> {
  const poster = posterOf(dir, file, '.jpg')
  if (fileStat(poster)) return true
  if (!ffmpeg || !isPlainName(file)) return false

  const video = join(dir, 'assets', file)
  // Its name can’t be the poster’s until it is whole, nor hold what ffmpeg reads as a pattern.
  const draft = join(dirname(poster), `.${Ids.hex(4)}.jpg`)
  try {
    mkdirSync(dirname(poster), { recursive: true })
    if (!(await drawFrame(ffmpeg, video, draft))) return false
    const secs = ffprobe ? await secondsOf(ffprobe, video) : undefined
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

/**
 * A video as what its ending says. Left to guess, ffmpeg also reads lists of other files, and the
 * poster would show whatever of this computer they name.
 */
function input(video: string): string[] {
  return ['-f', /\.webm$/i.test(video) ? 'matroska' : 'mov', '-i', video]
}

/** The frame after a second, or else the first. */
async function drawFrame(ffmpeg: string, video: string, to: string): Promise<boolean> {
  for (const offset of ['1', '0']) {
    const from = ['-v', 'error', '-y', '-ss', offset, ...input(video)]
    const scaled = ['-frames:v', '1', '-vf', 'scale=min(1600\\,iw):-2', '-q:v', '4']
    const { timedOut } = await run(ffmpeg, [...from, ...scaled, to], FRAME_MS)
    if (!timedOut && fileStat(to)?.size) return true
  }
  return false
}

async function secondsOf(ffprobe: string, video: string): Promise<number | undefined> {
  const lengthArgs = ['-show_entries', 'format=duration', '-of', 'default=nw=1:nk=1']
  const { out } = await run(ffprobe, ['-v', 'error', ...lengthArgs, ...input(video)], LENGTH_MS)
  const secs = Math.round(Number.parseFloat(out) * 10) / 10
  return secs > 0 ? secs : undefined
}

function run(program: string, args: string[], timeoutMs: number) {
  return runProcess(program, args, { cwd: dirname(program), env: cleanEnv(), timeoutMs })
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
