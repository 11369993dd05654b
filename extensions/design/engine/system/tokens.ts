/** A design’s variable, with its name as CSS writes it: "--ink". */
export interface TokenVar {
  name: string
  light: string
  /** Only when the dark block declares it. */
  dark?: string
  /** What it is for, from the comment behind it. */
  about?: string
}

export const NEUTRAL = ''

export function readVars(_css: string): TokenVar[] {
  throw new Error('not here yet')
}

/** At most one line, "src/tokens.css …". */
export function tokenProblems(_css: string): string[] {
  throw new Error('not here yet')
}

export function setVar(
  _css: string,
  _name: string,
  _values: { light?: string; dark?: string },
): string {
  throw new Error('not here yet')
}
