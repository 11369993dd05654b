import type { ModelList } from '#packages/parts/src/chat/index.ts'
import type { ShownHelper } from '../../engine/types.ts'

/** The helpers know more levels than a chat’s models do. */
type Efforts = ModelList['models'][number]['efforts']

/** A helper’s models as the composer’s pill offers them. */
export function helperModels(
  { id, name, maker, models, efforts, takes }: ShownHelper,
  pick: { model: string; effort?: string },
): ModelList {
  const levels = (takes?.effort === false ? [] : efforts) as Efforts
  return {
    models: models.map((model) => ({
      id: model.id,
      name: model.name,
      maker: { id, name: maker },
      logo: id,
      line: model.line ?? '',
      efforts: levels,
      price: '',
      group: id,
      default: model.usual,
    })),
    groups: [{ id, label: name }],
    mostUsed: [],
    pick: pick as ModelList['pick'],
  }
}
