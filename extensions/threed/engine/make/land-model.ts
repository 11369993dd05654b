import { present, roundUsd, usd } from '#packages/contracts'
import { glbFacts } from '../models/glb-facts.ts'
import { keepVersion } from '../models/keep-version.ts'
import { thingOf } from '../models/thing-of.ts'
import { threed } from '../models/threed.ts'
import { whenDiskReady } from '../models/when-disk-ready.ts'
import { wayWords } from '../models/words.ts'
import type { Landing, MakeContext } from '../types/make.ts'
import type { ThreedModel } from '../types/model.ts'
import { drawCard } from './draw-card.ts'

/** Keeps a model that arrived as the next version, and ends its task and run. */
export async function landModel({ run }: MakeContext, landing: Landing): Promise<ThreedModel> {
  const { id, task, t0, glb, kit, tier, extra, summaryOf = madeLine } = landing
  const facts = glbFacts(glb)
  if (!facts) throw new Error('What came back isn’t a model (not a GLB)')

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

  await whenDiskReady(closed, () => {
    const thing = e.things.ref(e.things.add(thingOf(model)))
    run.made(thing)
    const { secs = 1, cost } = version
    e.tasks.update(task, {
      state: 'done',
      summary: summaryOf(model.name, secs, kit.spent()),
      cost,
      made: [thing],
      open: `#/threed/${id}`,
    })
    e.runs.end(run.id, 'worked')
  })
  e.events.emit({ kind: 'signals' })
  drawCard(id)
  return model
}

function madeLine(name: string, secs: number, spent: number) {
  const price = spent > 0 ? ` for ${usd(spent)}` : ' on this Mac, free'
  return `Made “${name}” in ${secs} s${price}`
}
