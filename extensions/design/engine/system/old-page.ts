/** The variables that an old HTML page declares under `:root`. */
export function varsOf(_html: string): { name: string; value: string }[] {
  throw new Error('not here yet')
}
