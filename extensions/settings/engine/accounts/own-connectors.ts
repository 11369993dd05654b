import { blocked, type Caller, isRecord, present } from '#packages/contracts'
import { settings } from '../bound.ts'
import { press } from '../press.ts'
import type { OwnConnectorRow, Said } from '../types.ts'
import { saidOf } from './said.ts'

const SETTINGS: Caller = { origin: 'app', app: 'settings' }

/** The connectors that the person made; none while the connect code can’t tell. */
export async function connectors(): Promise<OwnConnectorRow[]> {
  const { dispatch } = settings().e
  const card = await dispatch('connectors.list', {}, SETTINGS).catch(() => undefined)
  const own = isRecord(card?.data) && Array.isArray(card.data.own) ? card.data.own : []
  return own.filter(isRecord).map(({ name, title, kind, address, tools }) => {
    const list = Array.isArray(tools) ? tools : []
    return present({
      name: String(name),
      title: title ? String(title) : undefined,
      kind: String(kind),
      address: String(address),
      tools: list.length,
      kept: list.filter((tool) => isRecord(tool) && tool.kept).length,
    })
  })
}

export async function removeConnector(name: string): Promise<Said> {
  if (!(await connectors()).some((one) => one.name === name)) {
    throw blocked(
      `There is no connector of yours called ${name}.`,
      'Look again in Settings › Accounts.',
    )
  }
  return saidOf(await press('connectors.remove', { connector: name }))
}
