import { platformWords } from '#packages/os'
import { HOUSE_PROVIDER, ROLE_DEFAULTS } from '../../facts/role-defaults.ts'
import { whatOf } from '../roles/roles.ts'
import type { HelperInfo, Refusal, RoleRow, Worker } from '../types.ts'
import { withLine } from '../words/lines.ts'
import { type Asked, type Choosing, refusal, withoutHelpers } from './choosing.ts'
import { helperWorker } from './helper-worker.ts'
import { modelWorker } from './named-model.ts'

/**
 * Who does the work when nobody is named and nothing is set. It never goes by itself from a
 * coding helper that isn’t ready to a model that is paid for: the person picks that.
 */
export function shippedWorker(choosing: Choosing, asked: Asked): Worker | Refusal {
  const { providers, helpers, helperState } = choosing
  const { row } = asked
  const rowHelpers = (row.helpers ?? []).flatMap(
    (id) => helpers().find((one) => one.id === id) ?? [],
  )
  const builtinFirst = row.prefers === 'builtin' && row.builtin !== false
  if (builtinFirst || (rowHelpers.length === 0 && row.builtin !== false)) {
    return builtinWorker(choosing, asked)
  }

  const ready = rowHelpers.findIndex(({ id }) => helperState(id) === 'ready')
  const helper = rowHelpers[ready]
  if (!helper) return noneReady(choosing, row, rowHelpers)
  const worker = helperWorker(choosing, asked, helper)
  if ('refused' in worker || ready === 0) return worker
  const fellBack = notReadyWords(rowHelpers.slice(0, ready))
  return withLine(row, { ...worker, fellBack }, providers)
}

/** The engine’s own model for this work. */
export function builtinWorker(choosing: Choosing, asked: Asked): Worker | Refusal {
  const { row } = asked
  const { builtin } = row
  if (builtin === false || builtin === 'threed') return refusal('No built-in model does this.')
  if (builtin === 'studio') return studioWorker(choosing, asked)
  if (row.house && choosing.providers.get(HOUSE_PROVIDER)?.state !== 'connected') {
    const which = builtin === 'judge' ? 'judge' : 'quick model'
    return refusal(
      `No ${which}: connect OpenRouter. The Tessary’s own judgement runs through it.`,
      'Connect OpenRouter in Settings › Accounts.',
    )
  }
  return modelWorker(choosing, withoutHelpers(asked), ROLE_DEFAULTS[builtin])
}

function studioWorker({ providers }: Choosing, { row, from }: Asked) {
  return withLine(
    row,
    {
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
    },
    providers,
  )
}

function noneReady({ helperState }: Choosing, row: RoleRow, known: HelperInfo[]) {
  const { computer } = platformWords()
  if (row.builtin !== false) {
    const what = whatOf(row)
    return refusal(
      `${notReadyWords(known)} on this ${computer}, and no model is picked for ${what}.`,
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

/** "Claude Code and Codex aren’t ready". */
function notReadyWords(helpers: HelperInfo[]) {
  return `${namesOf(helpers, 'and')} ${helpers.length > 1 ? 'aren’t' : 'isn’t'} ready`
}

function namesOf(helpers: HelperInfo[], joint: 'and' | 'or') {
  return helpers.map(({ name }) => name).join(` ${joint} `)
}
