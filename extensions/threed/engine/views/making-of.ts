import { present, roundUsd, stopLine } from '#packages/contracts'
import { TIER_NAME } from '../makers/words.ts'
import { threed } from '../models/threed.ts'
import { LEVEL_NAME, wayWords } from '../models/words.ts'
import type { ThreedModel } from '../types/model.ts'
import type { MakeState, MakingView } from '../types/views.ts'

/** A model’s last make; undefined for one that was never made here. */
export function makingOf(model: ThreedModel): MakingView | undefined {
  const { making, from, state } = model
  if (!making) return undefined
  const { task, started, ended, tier, level, stages, fallback, line } = making
  const maker = stages.find(({ key }) => key === 'model')
  const until = ended ?? threed().e.store.now()
  return present({
    task,
    started,
    ended,
    tier,
    tierName: tier && TIER_NAME[tier],
    level,
    levelName: level && LEVEL_NAME[level],
    way: making.way ?? from.way ?? wayWords(from),
    // A new look is painted on Runware, for money, wherever the model was made.
    mac: level !== undefined || (from.kind === 'mac' && making.change !== 'look'),
    model: making.model ?? maker?.by ?? 'TRELLIS.2',
    logo: making.logo ?? maker?.logo ?? 'microsoft',
    fallback,
    secs: Math.max(1, Math.round((until - started) / 1000)),
    stages,
    cost: roundUsd(stages.reduce((sum, { usd = 0 }) => sum + usd, 0)),
    line,
    stop: state === 'making' ? stopLine(stages) : undefined,
    state: stateOf(model),
  })
}

/** A model that had a version before is ready again after a make of it failed. */
function stateOf({ state, making }: ThreedModel): MakeState {
  if (state === 'making') return 'working'
  const hasFailed = making?.stages.some((stage) => stage.state === 'failed')
  if (state === 'failed' || hasFailed) return 'failed'
  return state === 'stopped' || making?.line ? 'stopped' : 'done'
}
