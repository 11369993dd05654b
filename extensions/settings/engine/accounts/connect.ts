import { badInput, blocked, messageOf, TessaryError } from '#packages/contracts'
import type { ConnectInput, Connection, ProviderDef } from '#packages/models'
import { platformWords } from '#packages/os'
import { changed, settings } from '../bound.ts'
import type { Said } from '../types.ts'
import { refusalOf, refused } from './said.ts'

type Body = Record<string, unknown>

/** Connects a provider with a key or an address. */
export async function connect(id: string, body: Body): Promise<Said> {
  const { providers } = settings().e.models
  const def = providers.def(id)
  if (!def) throw badInput(`There is no provider called ${id}.`)
  if (def.kind !== 'key' && def.kind !== 'address') {
    throw blocked(`${def.name} isn’t connected with a key.`, otherWay(def))
  }
  const input = textsOf(body, ['key', 'address', 'name'])
  return outcomeOf(def.name, () => providers.connect(id, input))
}

/** Gives the key or address of one of the person’s providers again. */
export async function changeConnection(id: string, body: Body): Promise<Said> {
  const { providers } = settings().e.models
  const connection = providers.get(id)
  if (!connection || connection.state === 'off') {
    throw badInput(`There is no provider of yours called ${id}.`)
  }
  const input = textsOf(body, ['key', 'address'])
  return outcomeOf(connection.name, () => providers.change(id, input))
}

function otherWay({ kind }: ProviderDef) {
  return kind === 'plan'
    ? `Sign in to it on this ${platformWords().computer}.`
    : 'Turn it on from its row.'
}

function textsOf(body: Body, fields: ('key' | 'address' | 'name')[]): ConnectInput {
  const texts = fields.map((field) => {
    const value = body[field]
    return [field, typeof value === 'string' ? value.trim() : '']
  })
  return Object.fromEntries(texts.filter(([, text]) => text))
}

async function outcomeOf(name: string, work: () => Promise<Connection>): Promise<Said> {
  try {
    const connection = await work()
    changed('accounts')
    return { ok: true, name: connection.name }
  } catch (error) {
    if (error instanceof TessaryError) return refusalOf(error)
    settings().e.log(`settings: couldn’t connect ${name}`, messageOf(error))
    return refused(`${name} couldn’t be reached.`, 'Check your internet, then ask again.')
  }
}
