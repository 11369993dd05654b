import type { By } from '#packages/contracts'
import { whatOf } from '../roles/roles.ts'
import type { Refusal, RoleRow, Worker } from '../types.ts'
import { type Asked, type Choosing, refusal, withoutHelpers } from './choosing.ts'
import { helperModelIn, helperNamed, isBuiltin } from './helper-models.ts'
import { helperWorker } from './helper-worker.ts'
import { modelWorker } from './named-model.ts'
import { builtinWorker, shippedWorker } from './shipped.ts'
import { threedWorker } from './threed-worker.ts'

/** Whom the call names, else whom the person `set` for the work, else the shipped rule’s pick. */
export function workerFor(
  choosing: Choosing,
  row: RoleRow,
  by: By,
  set: By | undefined,
): Worker | Refusal {
  if (row.builtin === 'threed') return threedWorker(choosing, row, by, set)
  return (
    namedWorker(choosing, { row, by, from: 'you' }) ??
    (set && setWorker(choosing, row, by, set)) ??
    shippedWorker(choosing, { row, by, from: 'default' })
  )
}

function namedWorker(choosing: Choosing, asked: Asked): Worker | Refusal | undefined {
  const { row, by } = asked
  const { helper: said, model } = by
  if (said && !isBuiltin(said)) {
    const helper = helperNamed(said, choosing.helpers())
    return helper ? helperWorker(choosing, asked, helper, model) : noSuchHelper(choosing, said)
  }
  if (!said) return model ? modelWorker(choosing, asked, model) : undefined
  if (row.builtin === false) return modelWorker(choosing, asked, model || 'built-in')
  const own = withoutHelpers(asked)
  return model ? modelWorker(choosing, own, model) : builtinWorker(choosing, own)
}

/** A default that can’t run now is refused, never passed over. */
function setWorker(choosing: Choosing, row: RoleRow, { effort }: By, set: By) {
  if (!set.helper && !set.model) return undefined
  const by = { ...set, effort: effort ?? set.effort }
  const worker = set.helper
    ? namedWorker(choosing, { row, by, from: 'you' })
    : modelWorker(choosing, { row, by, from: 'set' }, set.model ?? '')
  if (!worker) return undefined
  if (!('refused' in worker)) return { ...worker, by: 'set' as const }
  const fix = worker.fix?.replace(/(^|, or )leave by out.*$/is, '.').replace(/^\.$/, '')
  return refusal(
    `Your default for ${whatOf(row)}, ${defaultName(choosing, set)}, can’t run now. ${worker.refused}`,
    `${fix ? `${fix} ` : ''}Or pick another in Settings › Models › Defaults.`,
  )
}

function defaultName({ library, helpers }: Choosing, { helper, model = '' }: By) {
  if (helper) return helperNamed(helper, helpers())?.name ?? helper
  const own = helperModelIn(model, helpers())?.helper
  return (own ?? library.run(model) ?? library.resolve(model))?.name ?? model
}

function noSuchHelper({ helpers }: Choosing, said: string) {
  const names = helpers().map(({ id, name }) => `${name} (${id})`)
  return refusal(
    `There is no helper called “${said}”. The Tessary drives ${names.join(' and ') || 'none yet'}.`,
    'Leave by out for the default.',
  )
}
