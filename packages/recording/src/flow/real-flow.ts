import { Clock, Ids, Net } from '#packages/store/light.ts'
import { checkGh } from '../fence/check-gh.ts'
import { hotNow } from '../folder/hot.ts'
import type { FlowStart, ModeFlow } from './flow-start.ts'
import { holdTo } from './hold-to.ts'
import { playedWorld } from './played-world.ts'
import { realTap } from './real-tap.ts'

/** The real world, of which nothing is kept but what it cost and what was posted. */
export async function realFlow(start: FlowStart): Promise<ModeFlow> {
  const { setting, home, env, seams, keys, busy, accounts, fence } = start
  const played = await playedWorld(env.TESSARY_FLOW_PLAYS, home)
  refuseSwapped(env)
  const world = played ?? {}
  const tap = realTap({ world, nameOf: keys.nameOf })
  const programs = fence(tap.programs)
  await checkGh(programs, accounts)

  const undo = new DisposableStack()
  const swap = <Source>(use: (source: Source | null) => void, source: Source) => {
    undo.defer(() => use(null))
    use(source)
  }
  try {
    swap(Net.use, busy.fetch(tap.fetch))
    if (world.bench && seams.bench) swap(seams.bench.use, world.bench)
    if (world.whatsapp) swap(seams.whatsapp.use, world.whatsapp)
    for (const { helper, use } of seams.helpers) {
      swap(use, { bin: world.helperBin?.[helper], onLine: tap.helperLine })
    }
  } catch (error) {
    undo.dispose()
    throw error
  }

  const quota = Number(env.TESSARY_FLOW_QUOTA ?? Number.NaN)
  let held: Record<string, number> | undefined
  return {
    engine: { programs: busy.programs(programs) },
    made(e) {
      if (Number.isFinite(quota)) held = holdTo(quota, e.models)
    },
    stop() {
      undo.dispose()
      return {
        flow: setting.name,
        misses: [],
        unplayed: 0,
        cost: tap.cost,
        calls: tap.calls(),
        real: !played,
        made: tap.made,
        helpers: tap.turns(),
        hot: hotNow(env.TESSARY_FLOW_FILE || undefined)?.hash ?? null,
        ...(held && { held }),
      }
    },
  }
}

function refuseSwapped(env: NodeJS.ProcessEnv): void {
  const reasons = [
    (env.AI_MOCK || process.env.AI_MOCK) && 'AI_MOCK is on (Studio’s hand-written play)',
    !Net.real() && 'the net is swapped',
    !Clock.real() && 'the clock is swapped',
    !Ids.real() && 'the ids are swapped',
  ].filter(Boolean)
  if (reasons.length > 0) throw new Error(`A real run won’t start: ${reasons.join('; ')}`)
}
