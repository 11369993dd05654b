import type { Engine } from '../types/engine.ts'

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
