import { inTurn } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { lab } from '../state/lab.ts'

/** Milliseconds between the starts of two requests to one site. */
const GAP = 1000

/** Who asks a site next, and when, for all runs together. */
const lines = perEngine(
  () => new Map<string, { inLine: ReturnType<typeof inTurn>; next: number }>(),
)

/** Waits until the site may be asked again. Throws when the asking run was stopped meanwhile. */
export function turnAt(site: string, signal?: AbortSignal): Promise<void> {
  const { options, e } = lab()
  const clock = options.clock ?? { now: () => e.store.now(), sleep: e.sleep }
  const line = lines().get(site) ?? { inLine: inTurn(), next: 0 }
  lines().set(site, line)
  return line.inLine(async () => {
    signal?.throwIfAborted()
    // More than that is a clock that was set back.
    const wait = Math.min(line.next - clock.now(), GAP)
    if (wait > 0) await clock.sleep(wait)
    signal?.throwIfAborted()
    line.next = clock.now() + GAP
  })
}
