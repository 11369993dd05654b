import type { Engine } from '../types/engine.ts'

/** Whether a call of an extension waits for the person. */
export function waitsForPerson({ asks }: Engine, extension: string): boolean {
  return asks.waiting().some((ask) => ask.extension === extension)
}

/** Stops the calls of an extension that wait for the person: nobody hears their answers any more. */
export function closeAsks({ asks, runs }: Engine, extension: string) {
  for (;;) {
    // Where several calls wait for one ask, it goes on with the next of them.
    const ask = asks
      .waiting()
      .find((ask) => ask.extension === extension && ask.run && !runs.isStopped(ask.run))
    if (!ask?.run) return
    runs.stop(ask.run)
  }
}
