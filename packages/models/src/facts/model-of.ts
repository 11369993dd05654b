import { makerOf } from './makers.ts'
import { makesOf, media, sectionOf } from './media.ts'
import { exampleOf, priceOf } from './prices.ts'
import { modelReach, qualityOf } from './reach.ts'
import type { DescribedModel, ListedModel, ModelFacts, PickSeed, WorthLine } from './types.ts'
import { aboutOf, lineOf, shortName, withoutStop } from './words.ts'

/**
 * The facts of a listed model, what its pick and its line of worth say going first. Undefined
 * when it has no section: nothing here can use such a model.
 */
export function modelOf(
  listed: ListedModel,
  seed?: PickSeed,
  worth?: WorthLine,
): DescribedModel | undefined {
  const section = seed?.section ?? sectionOf(listed)
  if (!section) return undefined

  const inputs = media(listed.inputs)
  const takes = inputs.length > 0 ? inputs : (['words'] as const satisfies ModelFacts['takes'])
  const hints = { ...worth, ...seed }
  const price = priceOf(listed, section, hints)
  const reach = modelReach(listed, section, hints)
  const line = lineOf(listed, section, takes)
  const quality = section === 'video' ? qualityOf(listed) : undefined

  return {
    id: listed.id,
    name: seed?.name ?? shortName(listed),
    section,
    ...makerOf(listed),
    line: seed?.line ?? worth?.line ?? line,
    best: seed?.best ?? withoutStop(worth?.line ?? line),
    about: seed?.about ?? aboutOf(listed),
    takes: [...takes],
    makes: makesOf(listed, section, seed?.sound),
    ...(reach && { reach }),
    ...(quality && { quality }),
    ...(seed?.speed && { speed: seed.speed }),
    ...(seed?.secs && { secs: seed.secs }),
    example: price ? exampleOf(price, reach, seed?.leastSeconds) : 1,
    ...(section === 'text' && textFacts(listed)),
    ...(seed?.effort && { effort: seed.effort }),
    ...(seed?.also && { also: seed.also }),
    defaultIn: seed?.defaultIn ?? [],
    ...(worth && { worth: worth.line }),
    price: price ?? null,
  }
}

/** What only text models have. */
function textFacts({ context, params, pricing }: ListedModel) {
  const takes = (param: string) => params.includes(param)
  // -1 stands for a price that depends on the model that is routed to.
  const { prompt = -1, completion = 0 } = pricing
  return {
    ...(context && { context }),
    efforts: takes('reasoning') ? (['low', 'medium', 'high'] as ModelFacts['efforts']) : [],
    structured: takes('structured_outputs') || takes('response_format'),
    tools: takes('tools'),
    ...(Math.min(prompt, completion) >= 0 && { tokens: { in: prompt, out: completion } }),
  }
}
