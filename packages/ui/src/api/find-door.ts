import { bridge } from '../shell/bridge.ts'
import { takeToken } from './token.ts'

/** The door of the engine that this page talks to, as it was found the last time. */
export const door = {
  /** "http://127.0.0.1:5181" */
  url: '',
  token: '',
}

/** Learns where the door is; false while there is none. */
export async function findDoor(signal: AbortSignal): Promise<boolean> {
  if (bridge.engine) {
    const { url, token } = await bridge.engine()
    if (url) Object.assign(door, { url: new URL(url).origin, token })
    return url !== null
  }
  door.token = takeToken()
  const url = await servedDoor(signal)
  // The page may reach only the door that it was served with.
  if (door.url && url && url !== door.url) location.reload()
  door.url = url ?? door.url
  return door.url !== ''
}

/** An engine that started again may serve its window elsewhere, and have its door where it was. */
async function servedDoor(signal: AbortSignal): Promise<string | undefined> {
  try {
    const response = await fetch('engine.json', { signal })
    return (await response.json()).url
  } catch {
    return undefined
  }
}
