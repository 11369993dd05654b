import { registerHooks } from 'node:module'

/*
 * Loaded before an engine in a process of its own: in place of WhatsApp’s library it finds a phone
 * that scans the code some seconds after it was shown.
 */

const SCANNED_MS = 8_000

const library = `
export const DisconnectReason = { loggedOut: 401 }
export const Browsers = { macOS: (app) => ['Mac OS', app, '14'] }
export const BufferJSON = {}
export const initAuthCreds = () => ({})
export const proto = {}
export function makeWASocket() {
  const heard = new Map()
  const tell = (update) => heard.get('connection.update')(update)
  setTimeout(() => tell({ qr: 'a code' }), 100)
  setTimeout(() => tell({ connection: 'open' }), ${SCANNED_MS})
  return {
    ev: { on: (event, listener) => void heard.set(event, listener) },
    user: { id: '4915:3@s.whatsapp.net', name: 'Ada' },
    end() {},
  }
}`

registerHooks({
  resolve(name, context, next) {
    if (name !== 'baileys') return next(name, context)
    return { url: `data:text/javascript,${encodeURIComponent(library)}`, shortCircuit: true }
  },
})
