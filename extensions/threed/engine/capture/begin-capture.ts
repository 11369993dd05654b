import { extname } from 'node:path'
import type { FunctionContext, FunctionResult } from '#packages/contracts'
import { makeId } from '#packages/store'
import { inBackground } from '../make/in-background.ts'
import { openTask } from '../make/open-task.ts'
import { SAVE } from '../make/stages.ts'
import { modelToMake } from '../make/start/model-to-make.ts'
import { nextNumber } from '../models/keep-version.ts'
import { dropModel, newModel, saveModel } from '../models/records.ts'
import { threed } from '../models/threed.ts'
import { LEVEL_NAME, wayWords } from '../models/words.ts'
import type { FromMac, MakeStage } from '../types/model.ts'
import { type CaptureAsk, PHOTOS } from './capture-ask.ts'
import { minutesOf } from './levels.ts'
import { MAKER, runCapture } from './run-capture.ts'

interface ReadyCapture {
  ask: CaptureAsk
  /** The model that is made again. */
  model?: string
  name: string
  /** What is copied: nothing for a capture from what the model was captured from before. */
  paths: string[]
  /** Where Object Capture’s tool lies. */
  tool: string
}

/** Writes a capture down and starts it, all in one step: two at once would make the same version. */
export function beginCapture(ctx: FunctionContext, capture: ReadyCapture): FunctionResult {
  const { ask, name, paths, tool } = capture
  threed().e.store.needWork()
  const before = capture.model ? modelToMake(capture.model) : undefined
  const from = captureFrom(ask)
  const model = before ?? newModel({ name, from })
  const { id } = model
  const v = nextNumber(model)
  const task = makeId('t')
  const stages = captureStages(from)
  const { level, way } = from
  try {
    ctx.run.provider('This Mac', MAKER)
    openTask(ctx, { id: task, title: name, now: stages[0]?.label, model: id })
    const making = {
      task,
      run: ctx.run.id,
      started: ctx.now(),
      v,
      stages,
      level,
      model: MAKER.name,
      logo: MAKER.logo,
      way,
    }
    saveModel({
      ...model,
      name,
      // What it was made from before is there until the copies are.
      from: paths.length > 0 ? model.from : from,
      state: 'making',
      line: undefined,
      making,
    })
  } catch (error) {
    if (!before) dropModel(id)
    ctx.tasks.update(task, { state: 'failed' })
    throw error
  }

  const job = { id, task, v, fresh: !before, from, paths, tool }
  inBackground(id, ctx.run.id, (signal) => runCapture(ctx, job, signal))
  const minutes = minutesOf(level, from.count ?? 0, from.video !== undefined)
  return {
    summary: `3D is making “${name}” on this Mac (free, ${minutes} at ${LEVEL_NAME[level]})`,
    task,
    open: `#/threed/${id}`,
    data: { model: id, price: 0 },
  }
}

function captureFrom({ again, video, photos, level }: CaptureAsk): FromMac {
  const from: FromMac = again
    ? { ...again, level }
    : video
      ? { kind: 'mac', video: `made-from/video${extname(video).toLowerCase()}`, level }
      : { kind: 'mac', count: photos.length, dir: PHOTOS, level }
  return { ...from, way: wayWords(from) }
}

function captureStages({ video }: FromMac): MakeStage[] {
  const here = { by: 'On this Mac', logo: MAKER.logo, state: 'waiting' as const }
  return [
    ...(video ? [{ key: 'frames' as const, label: 'Frames from the video', ...here }] : []),
    { key: 'model', label: 'The model', ...here, by: MAKER.name },
    { key: 'convert', label: 'Into a GLB', ...here },
    SAVE,
  ]
}
