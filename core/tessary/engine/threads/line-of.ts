/** The first line of a text as a phone shows it: without marks, cut at a whole word. */
export function lineOf(_text: string, _most = 140): string {
  throw new Error('not here yet')
}
