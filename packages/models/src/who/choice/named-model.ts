import type { By } from '#packages/contracts'
import { norm } from '../../facts/matching.ts'
import { HOUSE_LINE } from '../../facts/role-defaults.ts'
import { runParts } from '../../facts/run-id.ts'
import type { Section } from '../../facts/sections.ts'
import type { LibraryModel } from '../../library/types.ts'
import { whatOf } from '../roles/roles.ts'
import type { Refusal, RoleRow, Worker, WorkerFrom } from '../types.ts'
import { providerName } from '../words/provider-name.ts'
import { type Choosing, refusal } from './choosing.ts'
import { helperModelIn, libraryIdOf } from './helper-models.ts'
import type { helperWorkers } from './helper-worker.ts'
import { runWorkers } from './run-worker.ts'
import { ways } from './ways.ts'

/**
 * The worker for a model that somebody names for a role, or why that model can’t do the work. The
 * checks stand in an order that gives the most telling refusal.
 */
export function modelWorkers(choosing: Choosing, helperWorker: ReturnType<typeof helperWorkers>) {
  const { library, providers, words, helpers, helperState } = choosing
  const wayOf = ways(choosing)
  const runWorker = runWorkers(choosing)

  return function modelWorker(
    row: RoleRow,
    named: string,
    by: By,
    from: WorkerFrom,
  ): Worker | Refusal {
    const said = named.trim()
    const own = helperModelIn(said, helpers())
    if (own) return helperWorker(row, own.helper, own.model, by, from)
    if (row.builtin === false) return onlyHelpers(row, said, by, from)

    const model = library.resolve(said)
    if (!model) return byHelperName(row, said, by, from) ?? unknown(row, said)
    const unfit = misfit(row, model)
    if (unfit) return unfit

    const onPlan = runParts(said) ? undefined : planWorker(row, model, by, from)
    if (onPlan) return onPlan

    const way = wayOf(row, said, model, from)
    return 'refused' in way ? way : runWorker(row, way, by, from)
  }

  /** Work without a built-in model takes a name only as the model of a helper. */
  function onlyHelpers(row: RoleRow, said: string, by: By, from: WorkerFrom) {
    for (const helper of readyHelpers(row)) {
      const worker = helperWorker(row, helper, said, by, from)
      if (!('refused' in worker)) return worker
    }
    const ids = row.helpers ?? []
    const names = ids.map((id) => helpers().find((helper) => helper.id === id)?.name ?? id)
    return refusal(
      `${whatOf(row)} works only through a coding helper (${names.join(' or ')}), not a model of yours.`,
      `Name the helper as by.helper (${ids.join(' or ')}), or leave by out.`,
    )
  }

  function readyHelpers(row: RoleRow) {
    return helpers().filter(({ id }) => row.helpers?.includes(id) && helperState(id) === 'ready')
  }

  /** A name that only a helper’s own list knows. */
  function byHelperName(row: RoleRow, said: string, by: By, from: WorkerFrom) {
    const name = norm(said)
    for (const helper of helpers()) {
      if (!name || !row.helpers?.includes(helper.id)) continue
      const model = helper.models.find((one) =>
        [libraryIdOf(helper, one), `${helper.maker} ${one.name}`, `claude ${one.name}`]
          .map(norm)
          .includes(name),
      )
      if (model) return helperWorker(row, helper, model.id, by, from)
    }
    return undefined
  }

  function unknown(row: RoleRow, said: string) {
    const local = /^ollama\/(.+)$/s.exec(said)?.[1]
    const run = runParts(said) ?? (local ? { provider: 'ollama', model: local } : undefined)
    if (run && providers.get(run.provider)) {
      return refusal(
        `${run.model} isn’t in your library.`,
        `Add it from ${providerName(providers, run.provider)} in Models › Add a model, or call models.find to see names.`,
      )
    }
    if (run && row.house) {
      return refusal(
        `${HOUSE_LINE}.`,
        'Connect OpenRouter in Settings › Accounts, or leave by out.',
      )
    }
    const close = words.near(said, row)
    return refusal(
      `No model called “${said}” in your library.${close && ` Close: ${close}.`}`,
      'Call models.find to see names, add it in Models › Add a model, or leave by out for the default.',
    )
  }

  /** Why this model can’t do the row’s work, wherever it runs. */
  function misfit(row: RoleRow, model: LibraryModel) {
    const { name, makes, section } = model
    if (section !== row.section) {
      const work = row.label.split(':').at(-1)?.trim()
      const needs = row.section === 'text' ? 'a model that writes text' : aModel(row.section)
      return refusal(
        `${name} makes ${makes.join(' and ')}; ${work} needs ${needs}.`,
        'Call models.find with the kind it needs.',
      )
    }
    if (model.gone) {
      const fix = library.fix(model)
      const place = fix?.startsWith('Connect') ? 'Settings › Accounts' : 'Models › Add a model'
      return refusal(
        `Nothing runs ${name} now.`,
        fix
          ? `${fix} in ${place}, or name another from models.find.`
          : 'Name another from models.find.',
      )
    }
    if (row.tools && model.tools === false) {
      return refusal(
        `${name} can’t call tools, and ${whatOf(row)} needs them.`,
        'Call models.find to see names.',
      )
    }
    return undefined
  }

  /** A ready helper whose plan runs this very model, so that nothing is paid for it. */
  function planWorker(row: RoleRow, model: LibraryModel, by: By, from: WorkerFrom) {
    if (row.prefers === 'builtin') return undefined
    for (const helper of readyHelpers(row)) {
      const own = helper.models.find((one) => libraryIdOf(helper, one) === model.id)
      const worker = own && helperWorker(row, helper, own.id, by, from)
      if (!worker || 'refused' in worker) continue
      const why = `${model.name} is on your ${helper.account} plan through ${helper.name}, so it works there`
      return { ...worker, line: `${worker.line}. ${why}` }
    }
    return undefined
  }
}

function aModel(section: Section) {
  return `${/^[aeiou]/.test(section) ? 'an' : 'a'} ${section} model`
}
