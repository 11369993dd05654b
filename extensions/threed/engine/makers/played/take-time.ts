import { pause } from '#packages/models'

/** Waits as Runware would have it. `AI_MOCK_SPEED` divides the time, and a stop ends it. */
export function takeTime(ms: number, signal: AbortSignal): Promise<void> {
  return pause(ms / (Number(process.env.AI_MOCK_SPEED) || 1), signal)
}
