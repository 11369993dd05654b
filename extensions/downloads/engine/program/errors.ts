/** The downloader or ffmpeg can’t be had; `line` is the person’s sentence for it. */
export class ToolMissing extends Error {
  line: string

  constructor(line: string) {
    super(line)
    this.name = 'ToolMissing'
    this.line = line
  }
}

/** The downloader ended badly: its last error is the message, and all that it wrote is in `err`. */
export class ToolFailed extends Error {
  err: string

  constructor(message: string, err: string) {
    super(message)
    this.name = 'ToolFailed'
    this.err = err
  }
}
