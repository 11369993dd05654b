import { runHandle } from '#packages/functions'
import { ModelLost } from '../../makers/errors.ts'
import { wordsOf } from '../../makers/failures.ts'
import { runwareKeyOnceRead } from '../../makers/runware-key.ts'
import { unstoreModel } from '../../makers/store-model.ts'
import { waitForModel } from '../../makers/wait-for-model.ts'
import { getModel, mustModel } from '../../models/records.ts'
import { threed } from '../../models/threed.ts'
import { whenDiskReady } from '../../models/when-disk-ready.ts'
import { wayOf } from '../../models/words.ts'
import type { MakeContext } from '../../types/make.ts'
import type { ModelMaking } from '../../types/model.ts'
import { endBadly } from '../end-badly.ts'
import { inBackground } from '../in-background.ts'
import { landModel } from '../land-model.ts'
import { lookLanding } from '../look-landing.ts'
import { stagesOf } from '../stages-of.ts'
import { chargeRest, spentOn } from './charge-rest.ts'
import { cutOff } from './cut-off.ts'

type SentMaking = ModelMaking & { uuid: string }

/** Goes on with a make whose task Runware had when the engine closed: asks about it, and lands it. */
export function resume(id: string, making: SentMaking) {
  const { e } = threed()
  const { task, run, stages } = making
  e.tasks.update(task, {
    state: 'working',
    ended: undefined,
    summary: undefined,
    interrupted: undefined,
    now: stages.find(({ state }) => state === 'working')?.label ?? 'The model',
  })
  chargeRest(making)
  e.runs.reopen(run)
  e.log(`threed: ${id} was being made when The Tessary closed; asking Runware about it again`)
  const ctx = { run: runHandle(run, e) }
  inBackground(id, run, (signal) => finishMake(ctx, { id, making, signal }))
}

async function finishMake(
  ctx: MakeContext,
  { id, making, signal }: { id: string; making: SentMaking; signal: AbortSignal },
) {
  const { e, closed } = threed()
  const { task, run, v, started: t0, stages, tier, stored } = making
  const by = making.model ?? stages.find(({ key }) => key === 'model')?.by ?? 'TRELLIS.2'
  const kit = stagesOf(ctx, { id, task, signal, spentBefore: spentOn(stages) })
  let key: string | undefined
  try {
    const { glb } = await kit.timed(
      'model',
      `Made the model (${by}), asked about again after The Tessary closed`,
      async () => {
        key = await runwareKeyOnceRead(signal)
        if (!key) throw new ModelLost('Runware isn’t connected any more')
        return waitForModel(key, making.uuid, { signal, again: true })
      },
      ({ cost }) => cost,
    )
    const from = wayOf(mustModel(id).from)
    const look = making.change === 'look' ? lookLanding(making) : {}
    await landModel(ctx, { id, task, v, t0, glb, by, from, tier, kit, ...look })
  } catch (error) {
    if (closed.aborted) return
    if (signal.aborted || ctx.run.stopped()) {
      const fresh = getModel(id)?.versions.length === 0
      endBadly(ctx, { id, task, fresh, signal, spent: kit.spent(), error })
      return
    }
    e.log(`threed: ${id} couldn’t be picked up again: ${wordsOf(error)}`)
    await whenDiskReady(closed, () => {
      if (getModel(id)?.state === 'making') cutOff(id)
      e.runs.end(run, 'stopped')
    })
    e.events.emit({ kind: 'signals' })
  } finally {
    // At the engine’s close Runware still works with it.
    if (key && stored && !closed.aborted) await unstoreModel(key, stored)
  }
}
