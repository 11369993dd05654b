import { present } from '#packages/contracts'
import { type Fields, recordOf, recordsIn, textOf } from '../shared/fields.ts'
import type { HelperModel, HelperTakes, ModelsNow, TakenModel } from '../types.ts'
import { MODELS } from './models.ts'

/** Reads the program’s own catalogue of models; hidden ones aren’t for picking. */
export function catalogueOf(json: string): Pick<HelperTakes, 'models' | 'efforts' | 'all'> {
  const models = recordsIn(recordOf(json)?.models)
    .filter(({ visibility }) => visibility === 'list')
    .flatMap(listedModel)
  const efforts = [...new Set(models.flatMap(({ efforts = [] }) => efforts))]
  return { models, efforts, all: models.length > 0 }
}

function listedModel(model: Fields): TakenModel[] {
  const cli = textOf(model.slug)
  if (!cli) return []
  const levels = recordsIn(model.supported_reasoning_levels)
  return [
    present({
      cli,
      name: textOf(model.display_name) || undefined,
      efforts: levels.flatMap(({ effort }) => textOf(effort) || []),
      effort: textOf(model.default_reasoning_level) || undefined,
      line: textOf(model.description)?.replace(/\.$/, '') || undefined,
    }),
  ]
}

/** The models to pick from: those that the program lists, in the words of our table where it knows them. */
export function modelsOf(takes: HelperTakes | undefined): ModelsNow<HelperModel> {
  const programModels = takes?.all ? takes.models : []
  if (programModels.length === 0) return { live: false, models: MODELS.map((row) => ({ ...row })) }
  const first = programModels.find(({ cli }) => cli === MODELS[0]?.cli) ?? programModels[0]
  const models = programModels.map((model): HelperModel => {
    const { cli, name, efforts = [], effort, line } = model
    const row = MODELS.find((one) => one.cli === cli)
    return present({
      id: cli,
      name: name ?? row?.name ?? cli,
      cli,
      usual: model === first || undefined,
      efforts: efforts.length > 0 ? efforts : (row?.efforts ?? []),
      effort: effort ?? row?.effort,
      line: row?.line ?? line ?? '',
      was: row?.was,
    })
  })
  return { live: true, models }
}
