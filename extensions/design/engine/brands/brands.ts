/** A brand kit as it is listed. */
export interface Brand {
  name: string
  /** "#rrggbb". */
  colours: { label: string; light: string; dark?: string }[]
  fonts: string[]
  icons: string[]
  /** How many. */
  assets: number
  /** The name of the design that it was made from. */
  from?: string
  /** How many designs follow it. */
  designs: number
  at: number
}

/** The brand kits, newest first. */
export function brands(): Brand[] {
  throw new Error('not here yet')
}
