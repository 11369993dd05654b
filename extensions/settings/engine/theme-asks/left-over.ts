import { endLeftOver, type HelperSession } from '#packages/helpers'
import { settings } from '../bound.ts'

/*
 * A helper outlives an engine that crashed, and goes on changing its theme’s file. What it does there
 * would count as the next turn’s, so its process is noted while it works and ended at the next start.
 */

const KEY = 'asks-processes'

/** By their runs. */
type Processes = Record<string, { pid: number; helper: HelperSession['helper'] }>

const noted = () => settings().state.get<Processes>(KEY, {})

export function noteProcess(run: string, { pid, helper }: HelperSession): void {
  if (pid === undefined || noted()[run]) return
  settings().state.set(KEY, { ...noted(), [run]: { pid, helper } })
}

export function forgetProcess(run: string): void {
  const { [run]: _, ...others } = noted()
  settings().state.set(KEY, others)
}

export async function endLeftOvers(): Promise<void> {
  const processes = Object.entries(noted())
  await Promise.all(
    processes.map(async ([run, { pid, helper }]) => {
      await endLeftOver(pid, helper)
      forgetProcess(run)
    }),
  )
}
