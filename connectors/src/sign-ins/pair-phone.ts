import { resumeWhatsapp } from '../accounts/resume-whatsapp.ts'
import type { ConnectCore } from '../types.ts'
import { type Asked, begin } from './begin-and-end.ts'

/** Links WhatsApp as a device of the person’s phone, which scans a picture. */
export async function pairPhone(core: ConnectCore, asked: Asked) {
  const { accounts, pending, whatsapp } = core
  const { service, slot, way } = asked
  const stop = () => {
    whatsapp.stop()
    // The phone that is linked already stays so.
    resumeWhatsapp(core)
  }
  const signIn = begin(core, asked, 'qr', { stop })
  const endIfLive = () => {
    if (pending.isLive(signIn)) pending.end(service, slot)
  }

  try {
    await whatsapp.start({
      qr(picture) {
        if (!pending.isLive(signIn)) return
        signIn.qr = picture
        core.changed()
      },

      // It also comes after each connection that was lost.
      open(who, phone) {
        endIfLive()
        const account = accounts.accountFor(service, slot, { account: phone, who })
        // There is one phone at a time.
        for (const row of accounts.rows(service)) {
          if (row.account !== account) accounts.drop(row)
        }
        accounts.putAccount(service, account, { via: 'session', way, who })
        core.changed()
      },

      loggedOut() {
        endIfLive()
        const [first] = accounts.rows(service)
        if (first) accounts.update(first, { failed: true })
        else accounts.putOwn(service, { state: 'not_connected', failed: true })
        core.changed()
      },
    })
  } catch (error) {
    endIfLive()
    core.changed()
    throw error
  }
}
