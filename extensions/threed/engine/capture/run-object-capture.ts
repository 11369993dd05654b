import { isRecord, parseJson, present } from '#packages/contracts'
import { LEVEL_NAME } from '../models/words.ts'
import type { StageKit } from '../types/make.ts'
import type { FromMac } from '../types/model.ts'
import { appleDetail } from './levels.ts'
import { runTool } from './run-tool.ts'

const LONGEST_MS = 10_800_000

const STAGES: Readonly<Record<string, string>> = {
  preProcessing: 'Reading the photos',
  imageAlignment: 'Finding features',
  pointCloudGeneration: 'Placing the points',
  meshGeneration: 'Making the shape',
  textureMapping: 'Painting its surface',
  optimization: 'Finishing',
}

/** A folder of photos, and what they are: “45 photos”. */
export interface PhotosToUse {
  folder: string
  words: string
}

interface ObjectCapture {
  /** Where the tool lies. */
  tool: string
  photos: PhotosToUse
  /** The folder that it makes, with an OBJ in it. */
  out: string
  scratch: string
  from: FromMac
}

/** Has Apple’s Object Capture make the model, as a stage of its make that tells how far it is. */
export function runObjectCapture(capture: ObjectCapture, kit: StageKit): Promise<void> {
  const { tool, photos, out, scratch, from } = capture
  const { level } = from
  const words = `Made the model from ${photos.words} (Object Capture, ${LEVEL_NAME[level]})`
  return kit.timed('model', words, async () => {
    const progress = hearProgress(kit)
    const { code, err, timedOut } = await runTool({
      tool: 'objectcapture',
      path: tool,
      args: [photos.folder, out, appleDetail(level)],
      write: [out],
      read: [photos.folder],
      scratch,
      timeoutMs: LONGEST_MS,
      signal: kit.signal,
      onLine: progress.hear,
    })
    kit.signal.throwIfAborted()
    if (timedOut) throw new Error('Object Capture took over three hours; 3D stopped it')
    if (code === 0) return
    const lastLine = err.trim().split(/\r?\n/).at(-1) || `code ${code}`
    throw new Error(progress.error() ?? `Object Capture ended without a model (${lastLine})`)
  })
}

/** Reads the JSON lines that the tool prints. */
function hearProgress({ mark }: StageKit) {
  let last = ''
  let failure: string | undefined

  return {
    /** What it said went wrong; a stop is told by others. */
    error: () => (failure === 'Stopped' ? undefined : failure),

    hear(line: string) {
      const news = parseJson(line)
      if (!isRecord(news)) return
      const { error, progress, stage, left } = news
      if (typeof error === 'string' && error) failure = error
      if (typeof progress !== 'number') return
      const now = STAGES[String(stage)] ?? 'Starting'
      const pct = Math.min(99, Math.floor(progress * 100))
      // Each mark writes the record.
      if (last === `${now} ${pct}`) return
      last = `${now} ${pct}`
      mark('model', present({ now, pct, left: typeof left === 'number' ? left : undefined }))
    },
  }
}
