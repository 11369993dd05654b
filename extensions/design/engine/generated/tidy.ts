/** Brings fonts, icons and the list of assets in line with what a draw left in the folder. */
export function tidy(_dir: string): void {
  throw new Error('not here yet')
}
