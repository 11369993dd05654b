/** The downloader or ffmpeg can’t be had: the person’s sentence for it, and what to do. */
export class ToolMissing extends Error {
  line: string
  fix: string

  constructor(line: string, fix: string) {
    super(line)
    this.name = 'ToolMissing'
    this.line = line
    this.fix = fix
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
