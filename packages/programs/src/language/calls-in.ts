/** The functions that a program names as it calls them, in its order. */
export function callsIn(program: string): Set<string> {
  return new Set(
    [...program.matchAll(/\bcall\(\s*(['"`])([\w.]+)\1/g)].map(([, , name = '']) => name),
  )
}
