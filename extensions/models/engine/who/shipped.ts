import {
  type Refusal,
  type RoleRow,
  THREED_PICKS,
  throughWords,
  type Worker,
} from '#packages/models'
import { models } from '../bound.ts'
import { nameOf } from './shown-worker.ts'

/** Who would do the work if the person had set nobody. */
export function shippedOf(role: RoleRow): Worker | Refusal {
  const { who } = models().core
  const ask = (helper: string) => who(role.app, role.role, { helper })
  if (role.prefers === 'builtin' && role.builtin !== false) return ask('builtin')
  const ready = role.helpers?.find((id) => who.helperState(id) === 'ready')
  if (ready) return ask(ready)
  return knownHelpers(role).length > 0
    ? { refused: 'No helper is ready: you pick who does it.' }
    : ask('builtin')
}

/** The same as a rule in words. */
export function shippedWords(role: RoleRow): string {
  if (role.builtin === 'threed') return threedWords(role)
  const builtin = builtinWords(role)
  const infos = knownHelpers(role)
  const helpers = (role.helpers ?? [])
    .map((id) => `${infos.find((helper) => helper.id === id)?.name ?? id} when it’s ready`)
    .join(', else ')
  if (!builtin || !helpers) return helpers || (builtin ?? '')
  if (role.prefers === 'builtin') return builtin
  return `${helpers}, else ${infos.length > 0 ? 'you pick a model' : builtin}`
}

/** The work’s helpers that this engine drives. */
export function knownHelpers({ helpers = [] }: RoleRow) {
  const all = models().core.who.helpers()
  return helpers.flatMap((id) => all.find((helper) => helper.id === id) ?? [])
}

function threedWords({ app, role }: RoleRow) {
  const quick = models().core.who(app, role, { model: 'quick' })
  const price = 'refused' in quick ? 'priced before it runs' : quick.priceWords
  return `Quick, ${nameOf(THREED_PICKS.quick.model)} on Runware (paid, ${price}); Good and Best are picked on each make`
}

function builtinWords({ app, role, builtin }: RoleRow) {
  if (builtin === false) return undefined
  if (builtin === 'studio') return 'Studio’s pick for each kind (paid, priced before it runs)'
  const { who, providers } = models().core
  const worker = who(app, role, { helper: 'builtin' })
  if ('refused' in worker) return 'a model from your library'
  const { name, provider: providerName, providerId = '', tier } = worker
  const kind = providers.get(providerId)?.provider ?? providerId
  return `${name} ${throughWords({ kind, providerName })} (${tier === 'free' ? 'free' : 'paid'})`
}
