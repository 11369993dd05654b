import { present, roundUsd } from '#packages/contracts'
import { changeModel, dropModel, mustModel } from '../../models/records.ts'
import { threed } from '../../models/threed.ts'
import type { MakeStage } from '../../types/model.ts'
import { chargeRest, spentOn } from './charge-rest.ts'

const CUT_OFF = 'The Tessary closed while it was being made. Make it again.'

/** Ends a make that the engine’s close cut off, and that can’t go on. */
export function cutOff(id: string) {
  const { e, files } = threed()
  const { folder, versions, making } = mustModel(id)
  const stages = making?.stages.map(closed)
  const spent = roundUsd(spentOn(stages))

  if (versions.length === 0 && !files.exists(`${folder}/made-from`)) dropModel(id)
  else {
    changeModel(id, ({ cost }) => ({
      state: versions.length > 0 ? 'ready' : 'stopped',
      line: CUT_OFF,
      cost: roundUsd(cost + spent),
      making: making && {
        ...making,
        stages: stages ?? [],
        ended: e.store.now(),
        line: CUT_OFF,
      },
    }))
  }
  if (!making) return
  chargeRest({ run: making.run, stages: stages ?? [] })
  const cost = spent > 0 ? spent : undefined
  e.tasks.update(making.task, present({ state: 'stopped', summary: CUT_OFF, cost }))
}

/** A picture that was being drawn had been sent, so it counts as charged. A model’s task has its UUID. */
function closed(stage: MakeStage): MakeStage {
  if (stage.state !== 'working') return stage
  const { key, about, usd = key === 'picture' ? about : undefined } = stage
  return present({ ...stage, state: 'stopped', usd })
}
