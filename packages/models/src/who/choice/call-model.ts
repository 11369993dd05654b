import { blocked, type Effort, missing, TessaryError } from '#packages/contracts'
import type { ModelsCore } from '../../core/types.ts'
import { HOUSE_PROVIDER, ROLE_DEFAULTS } from '../../facts/role-defaults.ts'
import { runParts } from '../../facts/run-id.ts'
import type { BuiltinRole } from '../../facts/types.ts'
import type { LibraryModel } from '../../library/types.ts'
import { notAvailable } from '../words/out-of-reach.ts'
import { providerName } from '../words/provider-name.ts'
import { reachOf, type Stuck } from './reach.ts'

/** The model of one call, and how it was asked for. */
export interface ChosenModel {
  model: LibraryModel
  /** The connection it must run on, when the call or a default fixed one. */
  provider?: string
  /** The provider’s own id of a model that no run tells it of. */
  own: string
  /** With web search. */
  online?: boolean
  /** The thinking that the person set for the role. */
  effort?: Effort
  /** What keeps the call from the model. */
  stuck?: Stuck
}

const ONLINE = /:online$/

/** What the call names, else the person’s default for the role, else the shipped one. */
export function chooseModel(models: ModelsCore, role: string, named?: string): ChosenModel {
  if (named) return namedModel(models, named)
  const { model, helper, effort } = models.who.defaultFor(role) ?? {}
  if (model) return { ...namedModel(models, model), effort }
  // A thinking setting that names nobody isn’t a default.
  return { ...shippedModel(models, role), ...(helper && { effort }) }
}

function namedModel(models: ModelsCore, name: string): ChosenModel {
  const online = ONLINE.test(name)
  const bare = name.replace(ONLINE, '')
  const run = runParts(bare)

  const model = models.library.resolve(bare)
  if (model) {
    const provider = run?.provider ?? (online ? HOUSE_PROVIDER : undefined)
    const reach = reachOf(models, model, provider)
    const stuck = 'stuck' in reach ? reach.stuck : undefined
    return { model, provider, own: run?.model ?? model.id, online, stuck }
  }
  if (run && models.providers.get(run.provider)) {
    const { provider, model: own } = run
    return { model: unlistedModel(models, provider, own), provider, own, online }
  }
  throw missing(
    `There is no model ${name} in your library.`,
    'Pick one in Models, or add it there.',
  )
}

function shippedModel(models: ModelsCore, role: string): ChosenModel {
  if (!isBuiltinRole(role)) {
    throw new TessaryError(`No model is set for “${role}”.`, { fix: 'Name one, then ask again.' })
  }
  const run = models.library.forRole(role)
  const lit = run && models.library.get(run.model)
  if (lit) return { model: lit, provider: run.provider, own: run.runner.model }

  const { provider, model } = runParts(ROLE_DEFAULTS[role]) ?? { provider: '', model: '' }
  const company = providerName(models.providers, provider)
  const off = models.providers.get(provider)?.state !== 'connected'
  const connect = off ? `, or connect ${company} in Settings › Accounts` : ''
  throw blocked(
    notAvailable(models.library.get(model)?.name ?? model, company, off ? 'isn’t connected' : ''),
    `Pick another in Settings › Models › Defaults${connect}.`,
  )
}

function isBuiltinRole(role: string): role is BuiltinRole {
  return Object.hasOwn(ROLE_DEFAULTS, role)
}

/** Stands in for a connection’s own model that the library lacks. */
function unlistedModel({ providers }: ModelsCore, provider: string, model: string): LibraryModel {
  const connection = providers.get(provider)
  return {
    id: `@${provider}/${model}`,
    name: model,
    section: 'text',
    maker: { id: provider, name: connection?.name ?? provider },
    logo: providers.def(connection?.provider ?? provider)?.logo ?? 'generic',
    line: '',
    best: '',
    about: '',
    takes: ['words'],
    makes: ['words'],
    example: 0,
    defaultIn: [],
    pick: false,
    runs: [],
    providers: [provider],
    price: null,
    gone: false,
    at: 0,
    tools: true,
  }
}
