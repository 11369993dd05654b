import { blocked } from '#packages/contracts'
import type { ModelsCore } from '../../core/types.ts'
import { runId } from '../../facts/run-id.ts'
import { notAvailable, nothingRuns, sayWhich } from '../words/out-of-reach.ts'
import { providerName } from '../words/provider-name.ts'
import type { ChosenModel } from './call-model.ts'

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
        sayWhich(name, `on ${on.map((id) => providerName(providers, id)).join(' and ')}`),
        `Name it with its company: ${on.map((id) => runId(id, model.id)).join(' or ')}.`,
      )
    }
    case 'not connected':
      return blocked(
        notAvailable(name, company, 'isn’t connected'),
        `Pick another, or connect ${company} in Settings › Accounts.`,
      )
    case 'not there':
      return blocked(
        notAvailable(name, company),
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
        nothingRuns(name),
        could.length > 0
          ? `Connect ${could.join(' or ')} in Settings › Accounts, then ask again.`
          : 'Pick another model in Models.',
      )
    }
  }
}
