import {
  type LoadWhatsapp,
  present,
  type WhatsappLibrary,
  type WhatsappSocket,
} from '#packages/contracts'
import type { Mask, WhatsappLogout, WhatsappRequest, WhatsappSend } from '../../types/index.ts'
import { ReadOnly } from '../read-only.ts'
import { filterWhatsApp } from './filter-events.ts'
import { userFor } from './let-in.ts'

export interface RecordWhatsappOptions {
  mask?: Mask
  /** The recording’s stopwatch. */
  ms(): number
  keep(request: WhatsappRequest, answer: { value: unknown } | { error: Error }, since: number): void
}

/** The real library, which tells what the mask lets in alone, and sends nothing. */
export function recordWhatsApp(real: LoadWhatsapp, options: RecordWhatsappOptions): LoadWhatsapp {
  let sockets = 0
  return async () => {
    const { mask } = options
    if (!mask) throw new ReadOnly('there is no mask on this Mac, so WhatsApp isn’t linked')
    const library = await real()
    return {
      DisconnectReason: library.DisconnectReason,
      Browsers: library.Browsers,
      sessionIn: (folder, key) => library.sessionIn(folder, key),
      makeSocket: (socketOptions: Parameters<WhatsappLibrary['makeSocket']>[0]) =>
        recordedSocket(sockets++, library.makeSocket(socketOptions), mask, options),
    }
  }
}

/** Without the real one’s `signalRepository`: a played socket has none, and ids must be the same. */
function recordedSocket(
  number: number,
  real: WhatsappSocket,
  mask: Mask,
  { ms, keep }: RecordWhatsappOptions,
): WhatsappSocket {
  const start = ms()
  let events = 0
  const user = () => userFor(real.user, mask)

  async function refuse(request: WhatsappSend | WhatsappLogout, why: string): Promise<never> {
    const error = new ReadOnly(`${why}; WhatsApp is read only while recording`)
    keep(request, { error }, ms() - start)
    throw error
  }

  return {
    ev: {
      on(event, hear) {
        real.ev.on(event, (value: unknown) => {
          const filtered = filterWhatsApp(event, value, mask)
          if (!filtered) return undefined
          const { code, disk } = filtered
          const signedIn = event === 'connection.update' ? user() : undefined
          // Here already: what is kept is only freed of names, not of the person’s own words.
          const answer = present({ event: mask.swapValue(disk), user: mask.swapValue(signedIn) })
          keep({ socket: number, event, n: events++ }, { value: answer }, ms() - start)
          return hear((event === 'creds.update' ? code : mask.swapValue(code)) as never)
        })
      },
    },
    get user() {
      return mask.swapValue(user()) as WhatsappSocket['user']
    },
    sendMessage: (jid, { text }) =>
      refuse(
        { socket: number, send: { jid, text } },
        'a WhatsApp message would reach the founder’s phone',
      ),
    logout: () =>
      refuse({ socket: number, logout: true }, 'signing out would unlink the founder’s phone'),
    end: (error) => real.end(error),
  }
}
