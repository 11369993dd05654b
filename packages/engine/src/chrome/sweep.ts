import { readdir, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { runningProcesses } from '#packages/os'
import type { Processes, SweepOptions } from '../types/chrome.ts'
import { profileFlag, REMOVE_AGAIN } from './launch.ts'

/** Sweeps the scratch folders that `pipeChrome` makes for this kind of user. */
export const sweep = (kind: string, options: Omit<SweepOptions, 'prefix'> = {}) =>
  sweepProfiles({ ...options, prefix: `${kind}-chrome-` })

/**
 * Removes the scratch folders whose engine process died without doing so, after killing the
 * Chromes that still run on them. Answers the folders removed.
 */
export async function sweepProfiles({
  prefix,
  dir = tmpdir(),
  procs = REAL_PROCS,
}: SweepOptions): Promise<string[]> {
  const stale = (await readdir(dir).catch(() => []))
    .filter((name) => name.startsWith(prefix))
    .filter((name) => {
      const [, owner] = /^(\d+)-/.exec(name.slice(prefix.length)) ?? []
      return owner && Number(owner) !== process.pid && !procs.alive(Number(owner))
    })
    .map((name) => join(dir, name))
  if (stale.length === 0) return []

  const running = await procs.list()
  const removed: string[] = []
  for (const folder of stale) {
    for (const { pid, command } of running) {
      if (pid !== process.pid && onProfile(command, folder)) procs.kill(pid)
    }
    const gone = await rm(folder, REMOVE_AGAIN).then(
      () => true,
      () => false,
    )
    if (gone) removed.push(folder)
  }
  return removed
}

/** A profile whose name merely begins the same way is another one. */
export function onProfile(command: string, scratch: string) {
  const flag = profileFlag(scratch)
  return command.includes(`${flag} `) || command.endsWith(flag)
}

export const REAL_PROCS: Processes = {
  alive(pid) {
    try {
      return process.kill(pid, 0)
    } catch (error) {
      // It is there, and someone else’s.
      return (error as NodeJS.ErrnoException).code === 'EPERM'
    }
  },

  list: runningProcesses,

  kill(pid) {
    try {
      process.kill(pid, 'SIGKILL')
    } catch {
      // It ended by itself, or isn’t ours.
    }
  },
}
