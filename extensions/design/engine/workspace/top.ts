/** Hashes of the texts that Design last wrote at the top, by file name. */
export interface WrittenMemo {
  get(): Record<string, string>
  set(memo: Record<string, string>): void
}

export interface TopOptions {
  /** React’s version; the app’s own unless given. */
  react?: string
  /** Without it only missing files are written. */
  written?: WrittenMemo
  log?(line: string): void
}

/** Writes what all designs share into the folder that holds them. Answers what it wrote. */
export function ensureTop(_top: string, _options: TopOptions = {}): string[] {
  throw new Error('not here yet')
}
