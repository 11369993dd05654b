import { inWords, usd } from '#packages/contracts'

/** What one message costs, in US dollars; null where it isn’t known. */
export interface MessageCosts {
  openrouter: { message: number | null; picture: number | null }
  anthropic: { name: string; usd: number }[]
  openai: { name: string; usd: number }[]
}

/** What a message costs through a company, in words; undefined where nobody can tell. */
export function messageCost(costs: MessageCosts, company: string): string | undefined {
  if (company === 'openrouter') {
    const { message, picture } = costs.openrouter
    if (!message) return undefined
    return `A message costs ${usd(message)}${picture ? `, a picture ${usd(picture)}` : ''}.`
  }
  if (company !== 'anthropic' && company !== 'openai') return undefined
  const models = costs[company].map((model) => `${usd(model.usd)} with ${model.name}`)
  return models.length > 0 ? `A message costs ${inWords(models)}.` : undefined
}
