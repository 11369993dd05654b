import {
  badInput,
  type FunctionContext,
  type FunctionResult,
  TessaryError,
} from '#packages/contracts'
import { planFor } from '../makers/plan.ts'
import { priceOf } from '../makers/price.ts'
import { nameFrom, nameOfPhoto } from '../models/names.ts'
import { threed } from '../models/threed.ts'
import type { MakeInput } from '../types/make.ts'
import type { MakeAsk } from '../types/makers.ts'
import type { PullSpot, ThreedModel } from '../types/model.ts'
import { agreeToSpend } from './start/agree-to-spend.ts'
import { askOf } from './start/ask-of.ts'
import { beginMake } from './start/begin-make.ts'
import { modelToMake } from './start/model-to-make.ts'
import { notMade } from './start/not-made.ts'
import { isPhoto, readPhoto } from './start/photo.ts'

/**
 * Starts a make on Runware and answers at once; the make goes on in the background. Every refusal comes
 * before anything is written.
 */
export async function startMake(input: MakeInput, ctx: FunctionContext): Promise<FunctionResult> {
  const model = input.model ? modelToMake(input.model) : undefined
  const ask = askOf(input, model)
  refuseUnclear(ask, input, model)
  const paths = pathsOf(ask, ctx, model)
  const photos = await Promise.all(paths.map(readPhoto))
  const name =
    input.name?.trim() ||
    model?.name ||
    (paths[0] ? await nameOfPhoto(paths[0]) : nameFrom(ask.words ?? ''))

  let plan = planFor(ask)
  const spend = await agreeToSpend(ctx, {
    what: 'a 3D model',
    name,
    maker: plan.maker.name,
    async price() {
      const { total, refusal, connected } = await priceOf(ask)
      if (refusal) throw new TessaryError(refusal, { status: connected ? 402 : 409 })
      plan = planFor(ask)
      return total
    },
  })
  if (!spend) return notMade(ctx)
  try {
    return beginMake(ctx, { ask, model: model?.id, name, photos, plan, agreed: spend.usd })
  } finally {
    spend.release()
  }
}

function refuseUnclear(ask: MakeAsk, { pull }: MakeInput, model?: ThreedModel) {
  if (pull && !isSpot(pull)) {
    throw badInput(
      'Say where the thing is: a point, or a box, each from 0 to 1 from the photo’s top left.',
    )
  }
  if (ask.photo || ask.words) return
  if (model?.from.kind !== 'mac') throw badInput('Say what to make, or attach a photo.')
  throw badInput(
    `“${model.name}” was made from many photos on this Mac: make it again from them with threed.make_from_photos.`,
  )
}

function isSpot({ point, box }: PullSpot) {
  const numbers: readonly number[] = point ?? box ?? []
  if (numbers.length !== (point ? 2 : 4)) return false
  if (!numbers.every((number) => number >= 0 && number <= 1)) return false
  return !box || (box[0] < box[2] && box[1] < box[3])
}

function pathsOf(
  { photo, photos = [], isAgain }: ReturnType<typeof askOf>,
  ctx: FunctionContext,
  model?: ThreedModel,
) {
  const all = photo ? [photo, ...photos] : []
  if (!all.every(isPhoto)) {
    throw badInput('A model is made from a picture: PNG, JPEG or WebP.')
  }
  if (isAgain && model) return all.map((file) => threed().files.path(`${model.folder}/${file}`))
  return all.map((path) => ctx.pathFor(path, { reads: true }))
}
