import { HOUSE_LINE, HOUSE_PROVIDER } from '../../facts/role-defaults.ts'
import { runId, runParts, throughWords } from '../../facts/run-id.ts'
import type { LibraryModel, ModelRun } from '../../library/types.ts'
import type { Refusal, RoleRow, WorkerFrom } from '../types.ts'
import { unitPrice } from '../words/prices.ts'
import { providerName } from '../words/provider-name.ts'
import { type Choosing, refusal } from './choosing.ts'

/** The run that does the work, and how it was come by when the name left that open. */
export interface Way {
  run: ModelRun
  fellBack?: string
}

/** On which connection a named model runs: a run id says it, any other name must leave no choice. */
export function ways({ library, providers }: Choosing) {
  const connected = (id: string) => providers.get(id)?.state === 'connected'

  return function wayOf(
    row: RoleRow,
    said: string,
    model: LibraryModel,
    from: WorkerFrom,
  ): Way | Refusal {
    const runs = library.runs({ section: model.section }).filter((run) => run.model === model.id)
    const named = runParts(said)
    const run = named && library.run(said)
    if (run && row.house && run.provider !== HOUSE_PROVIDER) {
      const house = runId(HOUSE_PROVIDER, model.id)
      return refusal(`${HOUSE_LINE}.`, `Name it through OpenRouter (${house}), or leave by out.`)
    }
    if (run) return { run }
    if (named) return notThere(model, named.provider, runs)
    return row.house && runs.length > 0 ? houseWay(model) : bareWay(model, runs, from)
  }

  function notThere(model: LibraryModel, provider: string, runs: ModelRun[]) {
    const ready = connected(provider)
    if (ready && runs.length === 0 && model.runs.length > 0) return planOnly(model)
    const name = providerName(providers, provider)
    const other = `Pick another${runs.length > 0 ? `, like ${listOf(runs)}` : ''}`
    return refusal(
      `${model.name} isn’t available on ${name}: ${name} ${ready ? 'doesn’t run it' : 'isn’t connected'}.`,
      ready ? `${other}.` : `${other}, or connect ${name} in Settings › Accounts.`,
    )
  }

  function houseWay(model: LibraryModel): Way | Refusal {
    const run = library.houseRun(model.id)
    if (run) return { run }
    return connected(HOUSE_PROVIDER)
      ? refusal(
          `${HOUSE_LINE}, and OpenRouter doesn’t run ${model.name}.`,
          'Name a model OpenRouter runs, from models.find, or leave by out.',
        )
      : refusal(
          `${HOUSE_LINE}, and OpenRouter isn’t connected.`,
          'Connect OpenRouter in Settings › Accounts.',
        )
  }

  function bareWay(model: LibraryModel, runs: ModelRun[], from: WorkerFrom): Way | Refusal {
    const [run, another] = runs
    if (!run) return planOnly(model)
    if (another) {
      return refusal(
        `Say which provider: ${model.name} runs ${runs.map(throughWords).join(' and ')}.`,
        `Name one as by.model: ${listOf(runs)}.`,
      )
    }
    // Only the caller of this moment can have meant the one connection there is now.
    if (from !== 'you') {
      return refusal(
        `${model.name} names no company.`,
        `Pick it with its company: ${listOf(runs)}.`,
      )
    }
    const fellBack = `no company named, so it runs ${throughWords(run)}, the one you connected that runs it`
    return { run, fellBack }
  }

  function planOnly({ name, runs }: LibraryModel) {
    const plans = runs.map((run) => providerName(providers, run.provider)).join(' and ')
    return refusal(
      `Only ${plans} runs ${name}, on your plan: for Design’s pages, Code’s changes and Lab’s experiments.`,
      'Name another from models.find, or connect a provider that runs it in Settings › Accounts.',
    )
  }
}

function listOf(runs: ModelRun[]) {
  return runs
    .map((run) => {
      const price = run.tier === 'free' ? 'free' : unitPrice(run.price)
      return `${run.id} (${throughWords(run)}, ${price})`
    })
    .join(', ')
}
