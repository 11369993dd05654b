import { missing } from '#packages/contracts'
import type { ConnectCore } from '../types.ts'

const WHATSAPP = 'whatsapp'

/**
 * Forgets one account with its keys, or all that is under way for a service without one. A service
 * whose last account goes isn’t taken on again by itself.
 */
export async function disconnect(core: ConnectCore, service: string, account?: string) {
  const { accounts, pending } = core
  const { name } = core.def(service)
  const row = accounts.one(service, account)
  if (account !== undefined && !row) throw missing(`${name} has no account “${account}”.`)

  const isLast = accounts.rows(service).length < 2
  for (const signIn of pending.of(service)) {
    if (isLast || signIn.slot === row?.account) pending.stop(signIn)
  }
  if (service === WHATSAPP && (!row || row.via === 'session')) await forgetWhatsapp(core)
  if (row) await accounts.forget(row)

  if (!accounts.rows(service).length) {
    accounts.putOwn(service, { state: 'not_connected', off: true })
    await accounts.forgetClient(service).catch((error) => {
      core.e.log(`services: the Keychain didn’t forget the ${name} client`, error)
    })
  }
  core.changed()
}

async function forgetWhatsapp({ whatsapp, e }: ConnectCore) {
  try {
    await whatsapp.forget()
  } catch (error) {
    e.log('services: WhatsApp’s session isn’t forgotten', error)
  }
}
