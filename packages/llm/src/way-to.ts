import { type ChosenModel, type ModelsCore, unreached, type WireWay } from '#packages/models'

/** The wire that reaches the chosen model. Refuses (403) when there is none, or when two could. */
export async function wayTo(models: ModelsCore, chosen: ChosenModel): Promise<WireWay> {
  const { model, provider, own, online, stuck } = chosen
  if (stuck === 'several') throw unreached(models, chosen)
  const way =
    provider && model.runs.length === 0
      ? await models.providers.wireTo(provider, own)
      : await models.providers.wire(model, provider)
  if (!way) throw unreached(models, chosen)
  if (!online) return way
  return { ...way, wire: { ...way.wire, model: `${way.wire.model}:online` } }
}
