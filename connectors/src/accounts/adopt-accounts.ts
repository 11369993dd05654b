import type { ConnectCore, SignIns } from '../types.ts'
import { NEW } from './account-id.ts'
import { environmentCredentials } from './environment-keys.ts'
import { adoptGoogle } from './google-program.ts'
import { resumeWhatsapp } from './resume-whatsapp.ts'

/**
 * Takes on what is there without the person at the engine’s start: keys in the environment, the
 * Google program’s account, the session of an earlier WhatsApp pairing. All of it in the background.
 */
export function adoptAccounts(core: ConnectCore, signIns: SignIns) {
  const { e, accounts, catalogue, background, env } = core

  const google = adoptGoogle(core, signIns, { fresh: true }).catch((error) => {
    e.log('services: gog didn’t answer', error)
  })
  background(google, { start: true })
  for (const { id } of catalogue.list()) {
    const key = isUntouched(id) && environmentCredentials(catalogue.waysOf(id), env)
    if (key) background(adopt(id, key), { start: true })
  }
  resumeWhatsapp(core)

  /** Neither connected nor disconnected or set aside by the person. */
  function isUntouched(service: string) {
    return !accounts.own(service) && !accounts.rows(service).length
  }

  async function adopt(service: string, key: Record<string, string>) {
    const { fetch: f, sql } = core
    const checked = await catalogue.check(service, key, { f, sql, now: e.store.now() })
    if (!checked.ok || !isUntouched(service)) return
    const account = accounts.accountFor(service, NEW, checked)
    const { who, seen } = checked
    accounts.putAccount(service, account, { via: 'env', who, seen })
    core.changed()
  }
}
