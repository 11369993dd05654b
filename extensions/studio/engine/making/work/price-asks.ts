import { type FunctionResult, present, problemOf, usd } from '#packages/contracts'
import { modesOf, statusOf } from '../catalogue/price-status.ts'
import { loadKeys } from '../models/keys.ts'
import { modelName } from '../models/model-name.ts'
import { offered } from '../models/offered.ts'
import { taskFor } from '../models/task-for.ts'
import { kindOfOutput } from '../rules/kind-words.ts'
import { fullEstimate } from '../send/full-estimate.ts'
import { prepare } from '../send/prepare.ts'
import type { MakingAsk, PriceCard } from '../types/ask.ts'
import type { PriceStatus } from '../types/catalogue.ts'
import type { MakingKind, MakingPart } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import type { MakingInputFields } from '../types/options.ts'
import { askedOf } from './asked-of.ts'
import { partNamed } from './part-named.ts'

/** What a model takes for an ask. */
interface ModelPrice {
  model: string
  name: string
  can: boolean
  price?: number | null
  bound?: PriceCard['bound']
  /** Why it can’t. */
  why?: string
  /** What it takes for a part of the video maker, in words. */
  takes?: string[]
  status?: PriceStatus
  note?: string | null
}

/** Prices an ask on every model that could make it, and on the one that it picks. */
export async function priceAsk(
  kind: MakingKind,
  input: MakingInputFields,
): Promise<FunctionResult> {
  await loadKeys()
  const part = partNamed(kind, input)
  const ask = askedOf(kind, input)
  const entries = offered().filter(({ makes }) => kindOfOutput(makes) === kind)
  const models = inOrder(await Promise.all(entries.map((entry) => priceOn(entry, part, ask))))
  try {
    const estimate = await fullEstimate(await prepare(ask))
    return { summary: priceLine(estimate), data: { estimate, models } }
  } catch (error) {
    return { summary: problemOf(error).line, data: { models } }
  }
}

async function priceOn(entry: ModelEntry, part: MakingPart, ask: MakingAsk): Promise<ModelPrice> {
  const { id: model, name } = entry
  const kinds = ask.attachments.map(({ kind }) => (kind === 'file' ? 'audio' : 'image'))
  const task = taskFor(part, entry, kinds)
  if (!task) return { model, name, can: false }
  try {
    const card = await fullEstimate(await prepare({ ...ask, by: { model } }))
    return present({
      model,
      name,
      can: card.refusal === null,
      price: card.cost,
      bound: card.bound,
      why: card.refusal ?? undefined,
      takes: modesOf(part, entry),
      ...statusOf(entry, task),
    })
  } catch (error) {
    return { model, name, can: false, why: problemOf(error).line }
  }
}

/** Those that can make it come first, the cheapest before all. */
function inOrder(models: readonly ModelPrice[]): ModelPrice[] {
  const cost = ({ price }: ModelPrice) => price ?? Number.MAX_VALUE
  const { able = [], others = [] } = Object.groupBy(models, ({ can }) => (can ? 'able' : 'others'))
  return [...able.toSorted((one, other) => cost(one) - cost(other)), ...others]
}

/** "$0.04 with Gemini", "At most $1.20 with Veo: Not enough credit". */
function priceLine(card: PriceCard): string {
  return `${priceLabel(card)} with ${modelName(card)}${card.refusal ? `: ${card.refusal}` : ''}`
}

function priceLabel({ cost, bound }: PriceCard): string {
  if (cost === null) return 'Price unknown'
  if (cost === 0) return 'Nothing to pay'
  return bound === 'max' ? `At most ${usd(cost)}` : usd(cost)
}
