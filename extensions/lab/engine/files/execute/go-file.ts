import { notBuilt } from '../../not-built.ts'
import type { GoAnswer } from '../../types/files.ts'
import type { PlayView, ScreenSize } from '../../types/play.ts'

/** Runs a file with a tool: on the card "file:<tool>", or as a line on the tool’s own. */
export async function goFile(
  tool: string,
  path: string,
  options: ScreenSize & { wait?: number } = {},
): Promise<GoAnswer> {
  return notBuilt('a file that runs', tool, path, options)
}

/** Waits so many milliseconds for its end, and gives the view with its `go`. */
export async function goEnded(tool: string, ms: number): Promise<PlayView> {
  return notBuilt('the end of a file’s run', tool, ms)
}
