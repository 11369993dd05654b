/** The first page of a list, as everybody reads it who needs no more: so it is read once. */
export function firstPage(path: string): string {
  return `${path}${path.includes('?') ? '&' : '?'}limit=50`
}
