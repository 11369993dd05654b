/** A program that didn’t start, or that ended badly. */
export class ProcessError extends Error {}

/** No ffmpeg or ffprobe is to be had. */
export class ToolMissing extends Error {
  failure: { via: 'studio'; code: 'tool'; message: string }

  constructor(line: string) {
    super(line)
    this.failure = { via: 'studio', code: 'tool', message: line }
  }
}
