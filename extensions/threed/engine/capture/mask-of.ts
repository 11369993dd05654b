import { mkdir, readFile, stat, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { mustModel } from '../models/records.ts'
import { threed } from '../models/threed.ts'
import { inScratch } from '../painter/in-scratch.ts'
import type { PullSpot } from '../types/model.ts'
import { drawBoxMask } from './draw-box-mask.ts'
import { lastAnswer } from './last-answer.ts'
import { runTool } from './run-tool.ts'
import { beforeStop } from './stops.ts'
import { toolNow } from './tool-now.ts'

const LIFT_MS = 120_000

interface Lift {
  photo: string
  /** Where the mask is written. */
  mask: string
  spot: PullSpot
  signal: AbortSignal
}

/** The mask of the one thing at a spot of a model’s photo, as a data address. A box needs no Mac. */
export async function maskOf(id: string, spot: PullSpot, signal: AbortSignal): Promise<string> {
  const { files } = threed()
  const { from, folder } = mustModel(id)
  if (from.kind !== 'photo') throw new Error('There is no photo to find it in')
  const photo = files.path(`${folder}/${from.photo}`)
  const mask = files.path(`${folder}/made-from/mask.png`)

  const failure = await lift({ photo, mask, spot, signal })
  if (failure && spot.point) throw new Error(failure)
  if (failure && spot.box) await drawBoxMask(photo, spot.box, mask, signal)
  return `data:image/png;base64,${await readFile(mask, 'base64')}`
}

/** Has Vision find the thing. Says why where it wrote no mask. */
async function lift({ photo, mask, spot, signal }: Lift): Promise<string | undefined> {
  const tool = await beforeStop(toolNow('lift'), signal)
  if (!tool.ok) return `${tool.line} Drag a box around it instead.`
  const folder = dirname(mask)
  await mkdir(folder, { recursive: true })
  // What the last make found must not pass for what this one does.
  await writeFile(mask, '')
  const where = spot.point ? ['point', ...spot.point] : ['box', ...spot.box]
  const { code, out } = await inScratch((scratch) =>
    runTool({
      tool: 'lift',
      path: tool.path,
      args: [photo, mask, ...where.map(String)],
      write: [folder],
      read: [photo],
      scratch,
      timeoutMs: LIFT_MS,
      signal,
    }),
  )
  signal.throwIfAborted()
  const { none, error } = lastAnswer(out)
  if (none === true) return 'Nothing stands out at that point. Drag a box around it instead.'
  if (code === 0 && (await stat(mask)).size > 0) return undefined
  return typeof error === 'string' && error ? error : 'Vision couldn’t find it in the photo.'
}
