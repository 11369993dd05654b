import { Net } from '#packages/store/light.ts'
import { checkGh } from '../fence/check-gh.ts'
import { readMask } from '../mask/table.ts'
import { Recorder } from '../record/recorder.ts'
import type { AllowedAccounts, Mask } from '../types/index.ts'
import type { FlowStart, ModeFlow } from './flow-start.ts'
import { madeTap } from './made-tap.ts'
import { NO_SQL } from './no-sql.ts'
import { playedWorld } from './played-world.ts'

/** The real world, or a hand-written one, and a recorder on every way to it. */
export async function recordFlow(start: FlowStart): Promise<ModeFlow> {
  const { setting, home, env, seams, keys, busy, accounts, fence, maskKeychain } = start
  const world = await playedWorld(env.TESSARY_FLOW_PLAYS, home)
  const mask = world || !maskKeychain ? undefined : await readMask(maskKeychain)
  const recorder = new Recorder({
    dir: setting.dir,
    flow: setting.name,
    home,
    get secrets() {
      return keys.secrets
    },
    flowFile: env.TESSARY_FLOW_FILE || undefined,
    mask,
    fence,
    world,
    plays: world !== undefined,
  }).start(seams)
  try {
    if (mask) await checkGh(recorder.world, accounts)
    await checkGh(recorder.programs, mask ? demoOf(accounts, mask) : accounts)
  } catch (error) {
    recorder.stop()
    throw error
  }

  const unmask = mask && ((text: string) => mask.unswapText(text))
  const tap = madeTap(recorder.fetch, { nameOf: keys.nameOf, unmask })
  Net.use(busy.fetch(tap.fetch))
  return {
    engine: { programs: busy.programs(recorder.programs) },
    connect: NO_SQL,
    stop() {
      const { unfinished } = recorder
      const { flow, cost, calls, seams: heads } = recorder.stop()
      return {
        flow,
        misses: [],
        unplayed: 0,
        cost,
        calls,
        real: Object.values(heads).every(({ real }) => real),
        made: tap.made,
        ...(unfinished.length > 0 && { unfinished }),
      }
    },
  }
}

/** The accounts as a masked program names them. */
function demoOf({ gog, gh }: AllowedAccounts, mask: Mask): AllowedAccounts {
  return { gog: gog && mask.swapText(gog), gh: gh && mask.swapText(gh) }
}
