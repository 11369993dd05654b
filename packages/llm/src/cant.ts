import { TessaryError } from '#packages/contracts'
import {
  type ChosenModel,
  chooseModel,
  type ModelsCore,
  noPrice,
  unreached,
} from '#packages/models'

/** Why a model (the writer’s when none is named) can’t write now, as far as the library tells. */
export function cant(models: ModelsCore, id?: string): string | undefined {
  let chosen: ChosenModel
  try {
    chosen = chooseModel(models, 'writer', id)
  } catch (error) {
    if (error instanceof TessaryError) return error.line
    throw error
  }

  const { model, provider, stuck } = chosen
  if (model.section !== 'text') return `${model.name} doesn’t write text.`
  // A connection may run a model of its own that no run tells of.
  const untold = stuck === 'not there' && model.runs.length === 0
  if (stuck && !untold) return unreached(models, chosen).line
  const run = model.runs.find((run) =>
    provider ? run.provider === provider : run.tier !== 'subscription',
  )
  if (run?.tier === 'paid' && !run.tokens && !run.price) return noPrice(model.name)
}
