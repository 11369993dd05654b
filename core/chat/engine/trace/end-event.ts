import { present, type Run } from '#packages/contracts'
import type { Engine } from '#packages/engine'
import { wholeSeconds } from './seconds.ts'
import type { ChatTraceEvent } from './tracer.ts'

/** How a turn ended, read off its run. */
export function endEvent(
  { runs, store }: Pick<Engine, 'runs' | 'store'>,
  turn: { started: number; run: string },
  at: number,
  run: Run | undefined = runs.get(turn.run),
): ChatTraceEvent {
  return present({
    at,
    kind: 'end',
    secs: wholeSeconds(turn.started, run?.ended ?? store.now()),
    cost: runs.costOf(turn.run) ?? 0,
    failed: run?.state === 'failed' || undefined,
  })
}
