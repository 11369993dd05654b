import { blocked } from '#packages/contracts'
import { type ModelsCore, providerName, runId, type WireWay } from '#packages/models'
import type { ChosenModel } from './choose-model.ts'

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

/** Why no call reaches the model. */
export function unreached(
  { providers }: Pick<ModelsCore, 'providers'>,
  { model, provider = '', online, stuck = 'not connected' }: ChosenModel,
) {
  const { name } = model
  const company = providerName(providers, provider)
  switch (stuck) {
    case 'several': {
      const on = model.runs.filter((run) => run.tier !== 'subscription').map((run) => run.provider)
      return blocked(
        `Say which provider: ${name} runs on ${on.map((id) => providerName(providers, id)).join(' and ')}.`,
        `Name it with its company: ${on.map((id) => runId(id, model.id)).join(' or ')}.`,
      )
    }
    case 'not connected':
      return blocked(
        `${name} isn’t available on ${company}: ${company} isn’t connected.`,
        `Pick another, or connect ${company} in Settings › Accounts.`,
      )
    case 'not there':
      return blocked(
        `${name} isn’t available on ${company}.`,
        online
          ? 'The web search goes through OpenRouter: connect it in Settings › Accounts.'
          : 'Pick another.',
      )
    case 'on a plan':
      return blocked(
        `${name} runs only on your plan, for Design’s pages, Code’s changes and Lab’s experiments.`,
        'Pick another model in Models.',
      )
    case 'gone': {
      const could = model.could?.map((id) => providers.def(id)?.name ?? id) ?? []
      return blocked(
        `Nothing runs ${name} now.`,
        could.length > 0
          ? `Connect ${could.join(' or ')} in Settings › Accounts, then ask again.`
          : 'Pick another model in Models.',
      )
    }
  }
}
