import type { FunctionContext } from '#packages/contracts'
import type { Spend } from '#packages/models'
import type { NotServed } from '../makers/errors.ts'
import { markMissing } from '../makers/memory.ts'
import { planOf } from '../makers/plan-of.ts'
import { sentOf } from '../makers/sent-of.ts'
import { changeModel, mustModel } from '../models/records.ts'
import { threed } from '../models/threed.ts'
import type { MakeJob } from '../types/make.ts'
import type { MakePlan } from '../types/makers.ts'
import type { ThreedModel } from '../types/model.ts'
import { holdStages, releaseStages } from './hold-stages.ts'
import { noteMaker } from './note-maker.ts'
import { stagesFor } from './stages.ts'
import { agreeToSpend } from './start/agree-to-spend.ts'
import { stopMake } from './stop-make.ts'

interface RefusedJob extends MakeJob {
  signal: AbortSignal
}

/**
 * The plan with the next maker of the tier’s line, when the account lacks the one before. Throws when
 * there is none, or when it costs more than was agreed and the month or the person says no.
 */
export async function nextMaker(
  ctx: FunctionContext,
  job: RefusedJob,
  { maker, reason }: NotServed,
): Promise<MakePlan> {
  const { id, words = '', photos, picture, agreed } = job
  const { tier, kind } = job.plan
  markMissing(maker.air)
  const plan = planOf({ tier, kind, picture, photos: photos.length })
  const next = plan.maker
  if (next.air === maker.air) {
    throw new Error(`${maker.name} isn’t on your Runware account: ${reason}`)
  }
  const refusal = `${maker.name} isn’t served on this Runware account (${reason})`
  threed().e.log(`threed: ${refusal}; the next in line makes it`)

  const spend = plan.usd > agreed ? await agreeAgain(ctx, job, plan) : undefined
  const instead = `${maker.name} isn’t on your Runware account; ${next.name} makes it instead.`
  try {
    changeModel(id, (model) => replanned(model, { fallback: instead, ...plan }, words))
    holdStages(id)
  } finally {
    spend?.release()
  }
  noteMaker(ctx, next)
  return plan
}

function replanned({ from, making }: ThreedModel, plan: MakePlan, words: string) {
  const { maker, picture, fallback } = plan
  // One that was drawn for the last maker serves this one too.
  const pictures = making?.stages.filter(({ key }) => key === 'picture') ?? []
  const stages = stagesFor(pictures.length > 0 ? { ...plan, picture: undefined } : plan)
  return {
    from: from.kind === 'words' ? { ...from, sent: sentOf(plan, words) } : from,
    making: making && {
      ...making,
      model: maker.name,
      logo: maker.logo,
      picture: picture?.name ?? making.picture,
      fallback,
      stages: [...pictures, ...stages],
    },
  }
}

/** Asks the month again and, above their line, the person who didn’t press. */
async function agreeAgain(
  ctx: FunctionContext,
  { id, signal }: RefusedJob,
  plan: MakePlan,
): Promise<Spend | undefined> {
  const closeAsk = () => threed().e.asks.cancelFor(ctx.run.id)
  signal.addEventListener('abort', closeAsk, { once: true })
  // What the last maker would have cost is free again.
  releaseStages(id)
  try {
    const spend = await agreeToSpend(ctx, {
      what: 'a 3D model',
      name: mustModel(id).name,
      maker: plan.maker.name,
      price: () => plan.usd,
    })
    if (!spend) stopMake(id)
    if (signal.aborted) spend?.release()
    signal.throwIfAborted()
    return spend
  } finally {
    signal.removeEventListener('abort', closeAsk)
  }
}
