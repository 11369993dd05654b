import { perEngine } from '#packages/engine'
import { lastTier } from '../makers/memory.ts'
import { monthNow } from '../makers/month.ts'
import { runwareKeyNow } from '../makers/runware-key.ts'
import { allModels } from '../models/records.ts'
import { threed } from '../models/threed.ts'
import { painter } from '../painter/painter.ts'
import type { ThreedModel } from '../types/model.ts'
import type { ModelListCard, ThreedHome } from '../types/views.ts'
import { modelLine, pickName } from './model-words.ts'
import { pictureOf } from './pictures-of.ts'

/** By model: its picture when its record was last saved. Each looks for up to four files. */
const latest = perEngine(
  () => new Map<string, { at: number; picture: ReturnType<typeof pictureOf> }>(),
)

export async function homeOf(): Promise<ThreedHome> {
  const connected = (await runwareKeyNow()) !== undefined
  const money = threed().e.models.providers.get('runware')?.money
  return {
    models: allModels().map(listCard),
    month: monthNow() ?? null,
    balance: money?.kind === 'balance' ? { usd: money.usd, at: money.at } : null,
    connected,
    renders: painter() !== undefined,
    tier: lastTier(),
  }
}

function listCard(model: ThreedModel): ModelListCard {
  const { id, name, state, at, current, cost, from } = model
  const pick = pickName(model)
  const stage = stageNow(model)
  return {
    id,
    name,
    state,
    line: modelLine(model),
    ...pictureNow(model),
    at,
    version: current,
    ...(pick && { pick }),
    cost,
    ...(from.kind === 'mac' && { mac: true }),
    ...(stage && { stage }),
  }
}

function pictureNow(model: ThreedModel) {
  const { id, at } = model
  const before = latest().get(id)
  if (before && before.at === at) return before.picture
  const picture = pictureOf(model)
  latest().set(id, { at, picture })
  return picture
}

function stageNow({ state, making }: ThreedModel): ModelListCard['stage'] {
  if (state !== 'making' || !making) return undefined
  const { stages } = making
  const stage =
    stages.find((each) => each.state === 'working') ??
    stages.find((each) => each.state === 'waiting')
  return stage && { label: stage.label, ...(stage.by && { by: stage.by }) }
}
