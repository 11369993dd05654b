import { TessaryError, usd } from '#packages/contracts'
import { type LibraryModel, type ModelRun, PICKS, runId, type Worker } from '#packages/models'
import { design } from '../store/design.ts'

/** The words that mark a model which answers with an SVG of its own. */
const VECTOR_TAGS = ['svg', 'vector']

const VECTOR_PICKS = PICKS.filter(tagged).map(({ id }) => id)

type Tagged = Pick<LibraryModel, 'id' | 'also'>

export function isVectorModel(model: Tagged | undefined): boolean {
  return model !== undefined && (tagged(model) || VECTOR_PICKS.includes(model.id))
}

function tagged({ also = [] }: Pick<LibraryModel, 'also'>) {
  return also.some((word) => VECTOR_TAGS.includes(word.toLowerCase()))
}

/** In the library’s order. */
export function vectorModels(): LibraryModel[] {
  return design().e.models.library.all().filter(isVectorModel)
}

/** Vector models draw through OpenRouter alone: its run of the model, while it is connected. */
export function vectorRun({ id }: Pick<LibraryModel, 'id'>): ModelRun | undefined {
  return design().e.models.library.run(runId('openrouter', id))
}

/** A built-in model can draw an SVG by hand unless it writes words only. */
export function drawsSvg(model: Pick<LibraryModel, 'tools'> | undefined): boolean {
  return model?.tools !== false
}

/** Who draws when a vector model is named; undefined when the name isn’t one’s. */
export function vectorWorker(id: string): Worker | undefined {
  const model = design().e.models.library.resolve(id)
  if (!model || !isVectorModel(model)) return undefined
  const run = vectorRun(model)
  if (!run) {
    throw new TessaryError(
      `${model.name} doesn’t run yet: connect OpenRouter in Settings › Accounts.`,
      { fix: 'Connect OpenRouter, or pick another to draw it.', status: 409 },
    )
  }
  const priceWords = svgPrice(run)
  return {
    kind: 'builtin',
    id: run.id,
    model: model.id,
    name: model.name,
    logo: model.logo,
    provider: run.providerName,
    providerId: run.provider,
    tier: 'paid',
    priceWords,
    estimate: run.price?.usd ?? null,
    by: 'you',
    line: `Drawing with ${model.name} through ${run.providerName} (paid, ${priceWords})`,
  }
}

/** What one drawing costs, in words. */
export function svgPrice({ price }: Pick<LibraryModel, 'price'>): string {
  return price ? usd(price.usd, { ...price, per: 'an SVG' }) : 'price unknown'
}
