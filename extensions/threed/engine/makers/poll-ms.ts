const POLL_MS = 3000

/** How long until Runware is asked again about a task. */
export function pollMs(): number {
  return Number(process.env.THREED_POLL_MS) || POLL_MS
}
