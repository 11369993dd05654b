import type { AuthenticationState, UserFacingSocketConfig } from 'baileys'
import type { WhatsappLibrary, WhatsappSocket } from '../types.ts'
import { sessionIn } from './session.ts'

/** The real library, loaded on first use. */
export async function loadWhatsapp(): Promise<WhatsappLibrary> {
  await import('./quiet-sessions.ts')
  const library = await import('baileys')
  return {
    DisconnectReason: library.DisconnectReason,
    Browsers: library.Browsers,
    sessionIn: async (folder, key) => sessionIn(library, folder, key),
    makeSocket: ({ auth, ...options }) =>
      library.makeWASocket({
        ...(options as Partial<UserFacingSocketConfig>),
        auth: auth as AuthenticationState,
      }) as unknown as WhatsappSocket,
  }
}
