import { platformWords } from '#packages/os'
import { whatOf } from '../roles/roles.ts'
import type { HelperInfo, Refusal, RoleRow, Worker } from '../types.ts'
import { effortFor, withLine } from '../words/lines.ts'
import { planPrice } from '../words/prices.ts'
import { type Asked, type Choosing, refusal } from './choosing.ts'
import { modelNamed, usualModel } from './helper-models.ts'

/** A coding helper on one of its own models: the one said, else its usual one for the work. */
export function helperWorker(
  { helperState, providers }: Choosing,
  { row, by, from }: Asked,
  helper: HelperInfo,
  said?: string,
): Worker | Refusal {
  if (!row.helpers?.includes(helper.id)) return notItsWork(row, helper)
  const state = helperState(helper.id)
  if (state !== 'ready') return helperNotReady(helper, state)

  const model = said ? modelNamed(helper, said) : usualModel(helper, row)
  if (!model) {
    return refusal(
      `${helper.name} has no model called “${said ?? ''}”. It runs ${helper.models.map(({ name }) => name).join(', ')}.`,
      'Name one of those, or leave the model out for its usual one.',
    )
  }

  const name = `${model.name} through ${helper.name}`
  return withLine(
    row,
    {
      kind: 'helper',
      id: `${helper.id}/${model.id}`,
      helper: helper.id,
      model: model.id,
      name,
      logo: helper.logo,
      provider: helper.name,
      tier: 'subscription',
      priceWords: planPrice(helper.account),
      estimate: 0,
      ...effortFor(by.effort, helper.effort ? ['low', 'medium', 'high'] : [], name),
      by: from,
    },
    providers,
  )
}

function notItsWork(row: RoleRow, { name }: HelperInfo) {
  const what = row.app === '*' ? whatOf(row).toLowerCase() : whatOf(row)
  const whose = row.builtin === 'studio' ? 'Studio’s own' : 'its own'
  const who =
    row.section === 'text' ? 'only text models do it' : `${whose} ${row.section} models do it`
  return refusal(
    `${what} can’t hand its work to ${name}: ${who}.`,
    'Leave by out for the default, or name a model from models.find.',
  )
}

function helperNotReady({ name }: HelperInfo, state: string) {
  const { computer } = platformWords()
  return state === 'signed_out'
    ? refusal(
        `${name} is on this ${computer} but signed out.`,
        `Sign in to ${name} in Settings › Accounts, or leave by out.`,
      )
    : refusal(
        `${name} isn’t on this ${computer}.`,
        `Set up ${name} in Settings › Accounts, or leave by out.`,
      )
}
