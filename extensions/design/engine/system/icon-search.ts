/** All names of a set, the ones that people look for most first. */
export function popular(_id: string): string[] {
  throw new Error('not here yet')
}

/** Icon refs such as "lucide/store", best first. */
export function search(_query: string, _setIds: readonly string[], _limit = 120): string[] {
  throw new Error('not here yet')
}
