import { present, upperFirst } from '#packages/contracts'
import type { FoundOffer } from '#packages/spaces'
import { canStart } from '../automations/source-kinds.ts'
import { spaces } from '../bound.ts'
import type { SourceRow, SourceView } from '../types.ts'
import { accountsOf } from './accounts-of.ts'
import { nounOf } from './words.ts'

/** Where the groups of a page that aren’t connected services stand. */
const ORDER = { notConnected: 100, web: 200, files: 201, app: 300, kept: 350, other: 400 }

/** `connected`: the ids of the connected connectors, in their order. */
export function rowOf(source: SourceView, connected: string[]): SourceRow {
  const { kind } = source
  const noun = nounOf(kind)
  const match = spaces().e.spaces.offers.find(kind)
  if (match) {
    const { by, offer } = match
    const service = { id: by.id, name: by.name, connected: connected.includes(by.id) }
    const waits = source.state === 'waiting' && by.where === 'service'
    return present<SourceRow>({
      ...source,
      chip: offer.chip ?? upperFirst(noun),
      noun,
      group: rowGroup(match, source.account, connected),
      starts: canStart(`${kind}:${source.address}`) || undefined,
      service: waits ? service : undefined,
    })
  }
  if (kind === 'kept') {
    const group = { id: 'automations', name: 'Kept by automations', logo: 'spaces' }
    return {
      ...source,
      chip: 'Kept',
      noun,
      group: { ...group, where: 'app', connected: true, order: ORDER.kept },
    }
  }
  const group = { id: 'other', name: 'Other', logo: 'web' }
  return {
    ...source,
    chip: upperFirst(noun),
    noun,
    group: { ...group, where: 'other', connected: true, order: ORDER.other },
  }
}

function rowGroup(
  { by, offer }: FoundOffer,
  account: string | undefined,
  connected: string[],
): SourceRow['group'] {
  const { offers } = spaces().e.spaces
  const { id, name, logo } = offer.of ?? by
  const isConnected = offers.usable(by, connected)
  const isOneOfSeveral = account !== undefined && accountsOf(by).length > 1
  return present({
    id: isOneOfSeveral ? `${id}:${account}` : id,
    name,
    logo,
    where: by.where,
    connected: isConnected,
    order: orderOf(by, connected),
    who: isConnected ? offers.whoOf(by, account) : undefined,
  })
}

function orderOf({ id, where }: FoundOffer['by'], connected: string[]) {
  if (where === 'service') {
    return connected.includes(id) ? connected.indexOf(id) : ORDER.notConnected
  }
  return id === 'web' || id === 'files' ? ORDER[id] : ORDER.app
}
