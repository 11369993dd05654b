import {
  type RunOptions,
  type RunResult,
  runProcess,
  type WallSpec,
  walled,
  watchDisks,
  watchMemory,
} from '#packages/sandbox'

/**
 * Runs a program behind a wall, for a script’s sake. It is ended before it fills a disk, when the
 * engine could write nothing down any more, and once all that it started takes more memory than the
 * wall lets each have.
 */
export async function runWalled(
  program: string,
  args: string[],
  wall: WallSpec,
  options: RunOptions,
): Promise<RunResult> {
  const command = await walled(program, args, wall, 'a script')
  const full = new AbortController()
  const signal = AbortSignal.any([full.signal, ...(options.signal ? [options.signal] : [])])
  const ends = [
    watchDisks(wall.write, () =>
      full.abort('there was hardly any room left on the disk, so the script was ended'),
    ),
  ]
  const result = await runProcess(command.cmd, command.args, {
    ...options,
    signal,
    onStart(group) {
      const { memory } = wall
      if (!memory) return
      const words = `the script took more than ${memory / 1e9} GB of memory and was stopped`
      ends.push(watchMemory(group, memory, () => full.abort(words)))
    },
  })
  for (const end of ends) end()
  if (!result.stopped || !full.signal.aborted) return result
  throw new Error(full.signal.reason)
}
