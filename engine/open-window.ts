import { messageOf } from '#packages/contracts'
import type { Engine } from '#packages/engine'
import { serveWindow } from './serve-window.ts'

interface DoorHere {
  /** For this computer’s browsers. */
  url: string
  /** Whether it is where a page of somebody else’s looks for it. */
  usual: boolean
}

/**
 * Serves the window where this engine was given its files, unless the person has a page of their
 * own, and prints the way in. `token` is one that nobody knows yet.
 */
export async function openWindow(e: Engine, door: DoorHere, token?: string) {
  const { TESSARY_UI_URL: ownPage, TESSARY_WINDOW: folder } = process.env
  const page = ownPage || (folder && (await serve(e, folder, door.url)))
  // Only to the terminal: the log is a file, and whoever has the token has everything.
  if (token) process.stdout.write(`The door's token, for this start only: ${token}\n`)
  if (!token || !page) return
  const where =
    ownPage && !door.usual ? ` (and give that page the engine’s address: ${door.url})` : ''
  process.stdout.write(`Open the window at ${page}?token=${token}${where}\n`)
}

async function serve(e: Engine, folder: string, door: string) {
  try {
    const { address, close } = await serveWindow(folder, door)
    e.onClose(close)
    e.log(`window on ${address}`)
    return address
  } catch (error) {
    e.log('engine: the window couldn’t be served', messageOf(error))
    return undefined
  }
}
