/** How a design stands to the brand kit that it follows. */
export interface BrandLine {
  name: string
  /** The kit changed since the design took it in. */
  changed: boolean
  /** The kit’s tokens that the design has otherwise. */
  diff: { name: string; label: string; was: TokenValues; now: TokenValues }[]
  /** The kit’s families that the design lacks. */
  fonts?: string[]
}

interface TokenValues {
  light?: string
  dark?: string
}

/** `dir` is the design’s folder. Undefined when it follows none. */
export function brandLine(_dir: string): BrandLine | undefined {
  throw new Error('not here yet')
}
