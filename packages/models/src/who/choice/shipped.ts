import type { By } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { HOUSE_PROVIDER, ROLE_DEFAULTS } from '../../facts/role-defaults.ts'
import { whatOf } from '../roles/roles.ts'
import type { HelperInfo, Refusal, RoleRow, Worker, WorkerFrom } from '../types.ts'
import { type Choosing, refusal, withoutHelpers } from './choosing.ts'
import type { helperWorkers } from './helper-worker.ts'
import type { modelWorkers } from './named-model.ts'

/**
 * Who does the work when nobody is named and nothing is set. It never goes by itself from a
 * coding helper that isn’t ready to a model that is paid for: the person picks that.
 */
export function shippedRule(
  { library, providers, words, helpers, helperState }: Choosing,
  helperWorker: ReturnType<typeof helperWorkers>,
  modelWorker: ReturnType<typeof modelWorkers>,
) {
  function fallingBack(row: RoleRow, worker: Worker | Refusal, fellBack?: string) {
    if ('refused' in worker || !fellBack) return worker
    const { line: _, ...rest } = { ...worker, fellBack }
    return { ...rest, line: words.lineOf(row, rest) }
  }

  /** The engine’s own model for this work. */
  function builtinDefault(row: RoleRow, by: By, from: WorkerFrom): Worker | Refusal {
    const { builtin } = row
    if (builtin === false || builtin === 'threed') return refusal('No built-in model does this.')
    if (builtin === 'studio') return studioWorker(row, from)
    const run = library.forRole(builtin)
    if (row.house && providers.get(HOUSE_PROVIDER)?.state !== 'connected') {
      const which = builtin === 'judge' ? 'judge' : 'quick model'
      return refusal(
        `No ${which}: connect OpenRouter. The Tessary’s own judgement runs through it.`,
        'Connect OpenRouter in Settings › Accounts.',
      )
    }
    return modelWorker(withoutHelpers(row), run?.id ?? ROLE_DEFAULTS[builtin], by, from)
  }

  function studioWorker(row: RoleRow, from: WorkerFrom): Worker {
    const worker = {
      kind: 'builtin',
      id: 'auto',
      model: 'auto',
      name: 'Studio’s pick for each kind',
      logo: 'studio',
      provider: 'OpenRouter',
      tier: 'paid',
      priceWords: 'priced before it runs',
      estimate: null,
      by: from,
    } as const satisfies Omit<Worker, 'line'>
    return { ...worker, line: words.lineOf(row, worker) }
  }

  function shipped(row: RoleRow, by: By): Worker | Refusal {
    const known = (row.helpers ?? []).flatMap((id) => helpers().find((one) => one.id === id) ?? [])
    const builtinFirst = row.prefers === 'builtin' && row.builtin !== false
    if (builtinFirst || (known.length === 0 && row.builtin !== false)) {
      return builtinDefault(row, by, 'default')
    }
    const ready = known.findIndex(({ id }) => helperState(id) === 'ready')
    const helper = known[ready]
    if (!helper) return noneReady(row, known)
    const missed = known.slice(0, ready)
    const fellBack = missed.length > 0 ? notReady(missed) : undefined
    return fallingBack(row, helperWorker(row, helper, undefined, by, 'default'), fellBack)
  }

  function noneReady(row: RoleRow, known: HelperInfo[]) {
    const { computer } = platformWords()
    if (row.builtin !== false) {
      const what = whatOf(row)
      return refusal(
        `${notReady(known)} on this ${computer}, and no model is picked for ${what}.`,
        `Set up ${namesOf(known, 'or')} in Settings › Accounts, or pick a model for ${what} (Built-in, or in Settings › Models › Defaults).`,
      )
    }
    const states = known.map(
      ({ id, name }) =>
        `${name} is ${helperState(id) === 'signed_out' ? 'signed out' : 'not set up'}`,
    )
    return refusal(
      states.length > 0
        ? `No coding helper is ready on this ${computer}: ${states.join(', ')}.`
        : 'No coding helper is set up.',
      'Set up Claude Code or Codex in Settings › Accounts, then ask again.',
    )
  }

  return { builtinDefault, shipped }
}

/** "Claude Code and Codex aren’t ready". */
function notReady(helpers: HelperInfo[]) {
  return `${namesOf(helpers, 'and')} ${helpers.length > 1 ? 'aren’t' : 'isn’t'} ready`
}

function namesOf(helpers: HelperInfo[], joint: 'and' | 'or') {
  return helpers.map(({ name }) => name).join(` ${joint} `)
}
