import type { ConnectCore } from '../types.ts'

const WHATSAPP = 'whatsapp'

/** Goes on with the session of an earlier pairing, where there is one with its account. */
export function resumeWhatsapp({ e, accounts, whatsapp, background, changed }: ConnectCore) {
  if (!accounts.rows(WHATSAPP).length || !whatsapp.paired()) return
  const lost = () => {
    const [first] = accounts.rows(WHATSAPP)
    if (first) accounts.update(first, { failed: true })
    changed()
  }
  const started = whatsapp.start({
    // The phone didn’t take the session; a new code is the person’s to ask for.
    qr() {
      whatsapp.stop()
      lost()
    },
    open: () => {},
    loggedOut: lost,
  })
  background(
    started.catch((error) => e.log('services: WhatsApp didn’t come back', error)),
    { start: true },
  )
}
