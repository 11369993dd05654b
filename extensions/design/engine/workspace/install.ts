export interface Installed {
  state: 'there' | 'done' | 'no-npm' | 'failed'
  /** What a build is told to do first when React isn’t there. */
  brief?: string
}

/** Whether React of that version, the app’s own unless given, is at the top of the designs. */
export function installed(_top: string, _react?: string): boolean {
  throw new Error('not here yet')
}

/** Brings React and Vite to the top of the designs unless they are there. */
export function installIfNeeded(
  _top: string,
  _options: { react?: string; log?(line: string, detail?: unknown): void } = {},
): Promise<Installed> {
  throw new Error('not here yet')
}
