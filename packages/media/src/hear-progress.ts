/**
 * Reads ffmpeg’s `-progress pipe:1`: `run(command, { onStdoutLine: hearProgress(seconds, tell) })`.
 * Without a length there is nothing to tell.
 */
export function hearProgress(seconds: number | undefined, tell?: (share: number) => void) {
  return (line: string) => {
    if (!tell || !seconds || !line.startsWith('out_time_us=')) return
    const done = Number(line.slice('out_time_us='.length)) / 1_000_000
    if (Number.isFinite(done)) tell(Math.min(1, Math.max(0, done / seconds)))
  }
}
