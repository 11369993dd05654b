import { ffprobe, input, run } from '#packages/media'
import type { MediaWork } from '../types/job.ts'

/** A file’s seconds by its frames. What was written while it was recorded tells them nowhere else. */
export async function measuredLength(
  file: string,
  stream: 'picture' | 'sound',
  { background, signal }: MediaWork,
): Promise<number | null> {
  let start = Number.POSITIVE_INFINITY
  let end = 0
  function onStdoutLine(line: string) {
    const [at = Number.NaN, length] = line.split(',').map(Number)
    if (Number.isNaN(at)) return
    start = Math.min(start, at)
    end = Math.max(end, at + (length || 0))
  }
  const frames = ['-show_entries', 'packet=pts_time,duration_time', '-of', 'csv=p=0']
  const which = stream === 'sound' ? 'a:0' : 'v:0'
  const command = ffprobe('-select_streams', which, ...frames, ...input(file))
  await run(command, { background, signal, onStdoutLine })
  return end > start ? end - start : null
}
