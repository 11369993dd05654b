/** The ids of the screens that a change of these paths reaches, in the design’s order. */
export function reached(_dir: string, _changed: string[]): string[] {
  throw new Error('not here yet')
}
