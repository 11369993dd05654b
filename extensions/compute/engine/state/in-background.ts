import { setTimeout as wait } from 'node:timers/promises'
import { problemOf } from '#packages/contracts'
import { compute } from './compute.ts'

/** Work that goes on after its call was answered. What fails is logged as “compute: <what>: …”. */
export function inBackground(what: string, work: () => Promise<unknown>): void {
  const { e, closed } = compute()
  work().catch((error: unknown) => {
    if (closed.aborted) return
    const { line, detail } = problemOf(error)
    e.log(`compute: ${what}: ${line}`, detail)
  })
}

/** The time between two looks at what can’t tell by itself. Throws at the engine’s end. */
export async function pause(): Promise<void> {
  const { world, closed } = compute()
  await wait(world.again, undefined, { signal: closed, ref: false })
}
