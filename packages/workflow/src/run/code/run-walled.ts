import {
  type RunOptions,
  type RunResult,
  runProcess,
  type WallSpec,
  walled,
  watchDisks,
} from '#packages/sandbox'

/**
 * Runs a program behind a wall, for a script’s sake. It is ended before it fills a disk: the engine
 * could write nothing down any more.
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
  const endWatch = watchDisks(wall.write, () => full.abort())
  const result = await runProcess(command.cmd, command.args, { ...options, signal })
  endWatch()
  if (!result.stopped || !full.signal.aborted) return result
  throw new Error('there was hardly any room left on the disk, so the script was ended')
}
