import { setTimeout as sleep } from 'node:timers/promises'

/** Waits. Stop ends it at once, with the signal’s reason. */
export async function pause(ms: number, signal: AbortSignal) {
  await sleep(ms, undefined, { signal }).catch(() => {})
  signal.throwIfAborted()
}

/** A time in milliseconds that the environment may set; 0 and what is no number don’t count. */
export function msFrom(variable: string, usual: number): number {
  return Number(process.env[variable]) || usual
}
