import { type FunctionContext, type FunctionResult, present, usd } from '#packages/contracts'
import { makeId } from '#packages/store'
import { nextNumber } from '../../models/keep-version.ts'
import { dropModel, newModel, saveModel } from '../../models/records.ts'
import { threed } from '../../models/threed.ts'
import type { MakePlan } from '../../types/makers.ts'
import type { ModelMaking, ThreedModel } from '../../types/model.ts'
import { inBackground } from '../in-background.ts'
import { noteMaker } from '../note-maker.ts'
import { openTask } from '../open-task.ts'
import { runMake } from '../run-make.ts'
import { stagesFor } from '../stages.ts'
import type { WhatToMake } from './ask-of.ts'
import { fromOf } from './from-of.ts'
import { modelToMake } from './model-to-make.ts'
import { dataAddress, type Photo } from './photo.ts'

interface AgreedMake {
  ask: WhatToMake
  /** The model that is made again. */
  model?: string
  name: string
  photos: Photo[]
  plan: MakePlan
  /** US dollars. */
  agreed: number
}

/**
 * Writes a make down and starts it, all in one step: of two presses on one model the second is refused
 * here, whatever they waited for.
 */
export function beginMake(ctx: FunctionContext, make: AgreedMake): FunctionResult {
  const { ask, name, photos, plan, agreed } = make
  threed().e.store.needWork()
  const before = make.model ? modelToMake(make.model) : undefined
  const from = fromOf(ask, plan, ask.isAgain ? ownFiles(ask) : photos.map(fileOf))
  const model = before ?? newModel({ name, from })
  const { id } = model
  const { pull, words, picture } = ask
  const v = nextNumber(model)
  const task = makeId('t')
  const stages = stagesFor(plan, { isPulled: pull !== undefined })
  try {
    if (!ask.isAgain || from.kind === 'words') writeSources(model, from, photos)
    noteMaker(ctx, plan.maker)
    openTask(ctx, { id: task, title: name, now: stages[0]?.label, model: id })
    saveModel({
      ...model,
      name,
      from,
      state: 'making',
      tier: plan.tier,
      line: undefined,
      making: newMaking(ctx, plan, { task, v, stages, way: from.way }),
    })
  } catch (error) {
    if (!before) dropModel(id)
    ctx.tasks.update(task, { state: 'failed' })
    throw error
  }

  const job = { id, task, v, fresh: !before, words, pull, picture, plan, agreed }
  inBackground(id, ctx.run.id, (signal) =>
    runMake(ctx, { ...job, photos: photos.map(dataAddress) }, signal),
  )
  return {
    summary: `3D is making “${name}” (${usd(agreed, { about: true })})`,
    task,
    open: `#/threed/${id}`,
    data: { model: id, price: agreed },
  }
}

function ownFiles({ photo, photos = [] }: WhatToMake) {
  return photo ? [photo, ...photos] : []
}

function fileOf({ ending }: Photo, at: number) {
  return `made-from/photo${at > 0 ? `-${at + 1}` : ''}${ending}`
}

function writeSources(
  { folder }: ThreedModel,
  from: ReturnType<typeof fromOf>,
  photos: readonly Photo[],
) {
  const files = threed().files.at(folder)
  if (from.kind === 'words') files.writeBytes('made-from/words.txt', `${from.words}\n`)
  for (const [at, photo] of photos.entries()) files.writeBytes(fileOf(photo, at), photo.bytes)
}

function newMaking(
  { run, now }: FunctionContext,
  { tier, maker, picture, fallback }: MakePlan,
  begun: Pick<ModelMaking, 'task' | 'v' | 'stages' | 'way'>,
): ModelMaking {
  return present({
    ...begun,
    run: run.id,
    started: now(),
    tier,
    model: maker.name,
    logo: maker.logo,
    picture: picture?.name,
    fallback,
  })
}
