import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setImmediate } from 'node:timers/promises'
import type { WhatsappLibrary } from '../../connectors/src/types.ts'

/**
 * Ada’s phone, at the other end of the WhatsApp library that `lib` loads.
 *
 *     const phone = whatsappPhone()
 *     const { services } = await testServices(t, { whatsapp: phone.lib })
 *     await phone.tells('connection.update', { qr: 'code' })
 */
export function whatsappPhone() {
  const numbers: Record<string, string> = { '77@lid': '4977:0@s.whatsapp.net' }
  let heard = new Map<string, (value: never) => unknown>()

  const library: WhatsappLibrary = {
    DisconnectReason: { loggedOut: 401 },
    Browsers: { macOS: (app) => ['Mac OS', app, '14'] },
    async sessionIn(folder) {
      return { state: {}, save: async () => writeFileSync(join(folder, 'creds.json'), '{}') }
    },
    makeSocket() {
      phone.sockets++
      heard = new Map()
      return {
        ev: { on: (event, listener) => void heard.set(event, listener) },
        user: { id: '4915:3@s.whatsapp.net', name: 'Ada' },
        sendMessage: async (chat, { text }) => phone.done.push(`sent ${text} to ${chat}`),
        end: () => void phone.done.push('ended'),
        logout: async () => void phone.done.push('logged out'),
        signalRepository: {
          lidMapping: { getPNForLID: async (lid) => numbers[lid] ?? null },
        },
      }
    },
  }

  const phone = {
    lib: async () => library,
    /** How many were opened so far. */
    sockets: 0,
    /** What was asked of it, in words. */
    done: [] as string[],
    /** An event of the newest socket, with what it sets off at once. */
    async tells(event: string, value: unknown) {
      heard.get(event)?.(value as never)
      await setImmediate()
    },
  }
  return phone
}
