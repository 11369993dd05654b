import { present, roundUsd } from '#packages/contracts'
import { glbFacts } from '../models/glb-facts.ts'
import { keepVersion } from '../models/keep-version.ts'
import { threed } from '../models/threed.ts'
import { whenDiskReady } from '../models/when-disk-ready.ts'
import { wayWords } from '../models/words.ts'
import type { Landing, MakeContext } from '../types/make.ts'
import type { ThreedModel } from '../types/model.ts'
import { drawCard } from './draw-card.ts'
import { tellMade } from './tell-made.ts'

/** Keeps a model that arrived as the next version, and ends its task and run. */
export async function landModel(ctx: MakeContext, landing: Landing): Promise<ThreedModel> {
  const { id, task, t0, glb, kit, tier, extra, summaryOf } = landing
  const facts = glbFacts(glb)
  if (!facts) throw new Error('What came back isn’t a model (not a GLB)')
  if (isCut(glb)) throw new Error('Only a part of the model came back')

  const { e, closed } = threed()
  const { signal } = kit
  const { model, version } = await kit.timed('save', 'Kept it in Your work › 3D', () =>
    whenDiskReady(signal, () =>
      keepVersion(id, {
        glb,
        facts,
        signal,
        version: ({ from, making }) =>
          present({
            from: landing.from,
            way: from.way ?? wayWords(from),
            by: landing.by,
            tier,
            level: landing.level,
            picture: making?.picture,
            secs: Math.max(1, Math.round((e.store.now() - t0) / 1000)),
            cost: roundUsd(kit.spent()),
            ...extra,
          }),
        change: ({ making, tier: before }, n) => ({
          state: 'ready',
          tier: extra?.change ? before : (tier ?? before),
          making: making && { ...making, v: n, ended: e.store.now() },
        }),
      }),
    ),
  )

  await whenDiskReady(closed, () => tellMade(ctx, { model, version, task, summaryOf }))
  e.events.emit({ kind: 'signals' })
  drawCard(id)
  return model
}

/** A GLB tells its own length. */
function isCut(glb: Buffer) {
  return glb.readUInt32LE(8) > glb.length
}
