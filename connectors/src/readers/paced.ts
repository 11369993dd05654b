import { inTurn } from '#packages/contracts'

/** Between two calls of one account, in milliseconds, for readers that name no pace. */
export const PACE_MS = 1_000

/**
 * Calls one after another, those of one account at least a pace apart: who asks about each sender
 * of a thousand messages must not be taken for an attack.
 */
export function paced({ now, sleep }: { now(): number; sleep(ms: number): Promise<void> }) {
  const turn = inTurn()
  /** When the last call of an account ended. */
  const ended = new Map<string, number>()

  return <Answer>(
    account: string,
    pace: number | undefined,
    call: () => Promise<Answer>,
  ): Promise<Answer> =>
    turn(async () => {
      const last = ended.get(account)
      const since = last === undefined ? Number.POSITIVE_INFINITY : now() - last
      const rest = (pace ?? PACE_MS) - Math.max(since, 0)
      if (rest > 0) await sleep(rest)
      try {
        return await call()
      } finally {
        ended.set(account, now())
      }
    })
}
