import { stat } from 'node:fs/promises'
import { basename } from 'node:path'
import {
  badInput,
  type FunctionContext,
  type FunctionResult,
  TessaryError,
} from '#packages/contracts'
import { modelToMake } from '../make/start/model-to-make.ts'
import { notMade } from '../make/start/not-made.ts'
import { nameOfPhoto } from '../models/names.ts'
import { threed } from '../models/threed.ts'
import type { CaptureInput } from '../types/capture.ts'
import type { FromMac, ThreedModel } from '../types/model.ts'
import { beginCapture } from './begin-capture.ts'
import { type CaptureAsk, captureAsk, PHOTOS } from './capture-ask.ts'
import { priceOfCapture } from './price-of-capture.ts'
import { captureReady } from './tool-now.ts'

/**
 * Makes a model from many photos or a video on this Mac, in the background. The first one waits until
 * the tool for it is built, which may take minutes.
 */
export async function startCapture(
  input: CaptureInput,
  ctx: FunctionContext,
): Promise<FunctionResult> {
  const model = input.model ? modelToMake(input.model) : undefined
  const ask = captureAsk(input, model)
  const [source] = sourcesOf(ask)
  if (model && !source && !(ask.again && hasSource(model, ask.again))) {
    throw badInput(`Attach 20 to 200 photos of “${model.name}”, or a video of it.`)
  }
  const { refusal, fix } = await priceOfCapture(input)
  if (refusal) throw new TessaryError(refusal, { fix, status: 409 })
  const tool = await captureReady()
  if (!tool.ok) throw new TessaryError(tool.line, { fix: tool.fix, status: 409 })

  const paths = sourcesOf(ask).map((path) => ctx.pathFor(path, { reads: true }))
  await refuseMissing(paths)
  const name = input.name?.trim() || model?.name || (await nameOf(source))
  if (ctx.run.stopped()) return notMade(ctx)
  return beginCapture(ctx, { ask, model: model?.id, name, paths, tool: tool.path })
}

/** What is copied into the model’s folder. */
function sourcesOf({ photos, video }: CaptureAsk): string[] {
  return video ? [video] : photos
}

/** Whether a model’s folder still has what it was captured from. */
function hasSource({ folder }: ThreedModel, { video = PHOTOS }: FromMac) {
  const { e, files } = threed()
  e.store.needWork()
  return files.exists(`${folder}/${video}`)
}

async function refuseMissing(paths: string[]) {
  for (const path of paths) {
    const stats = await stat(path).catch(() => undefined)
    // A pipe that nobody writes to would hold up other files, too.
    if (!stats || stats.isFIFO()) throw badInput(`${basename(path)} isn’t there any more.`)
  }
}

async function nameOf(source = '') {
  const name = await nameOfPhoto(source)
  return name === 'Model from a photo' ? 'Model from many photos' : name
}
