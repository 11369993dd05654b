import { type FunctionContext, type FunctionResult, TessaryError, usd } from '#packages/contracts'
import { agreeToSpend } from '../make/start/agree-to-spend.ts'
import { notMade } from '../make/start/not-made.ts'
import { readPhoto } from '../make/start/photo.ts'
import { REPAINT } from '../makers/makers.ts'
import { beginLook } from './begin-look.ts'
import { modelToChange } from './model-to-change.ts'
import { priceOfLook } from './price-of-look.ts'

/** Has a model painted anew from a photo, in the background. */
export async function startLook(
  ask: { model: string; photo: string },
  ctx: FunctionContext,
): Promise<FunctionResult> {
  const price = async () => {
    const { total, refusal, connected } = await priceOfLook(ask)
    if (refusal) throw new TessaryError(refusal, { status: connected ? 402 : 409 })
    return total
  }
  await price()
  const { id, name } = modelToChange(ask.model)
  const photo = await readPhoto(ctx.pathFor(ask.photo, { reads: true }))
  const spend = await agreeToSpend(ctx, { what: 'a new look', name, maker: REPAINT.name, price })
  if (!spend) return notMade(ctx)
  try {
    const task = beginLook(ctx, id, photo)
    return {
      summary: `3D is painting “${name}” again from your photo (${usd(spend.usd, { about: true })})`,
      task,
      open: `#/threed/${id}`,
      data: { model: id, price: spend.usd },
    }
  } finally {
    spend.release()
  }
}
