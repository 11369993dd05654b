import { runsThatMade } from '../runs-that-made.ts'

/** By the newest run that wrote them, and those of one run by their time. What no run wrote comes last. */
export function newestFirst(
  pile: string,
  paths: string[],
  timeOf: (path: string) => number,
): string[] {
  const madeBy = runsThatMade(pile)
  return paths
    .map((path) => ({ path, run: madeBy(path) ?? 0, time: timeOf(path) }))
    .sort((one, other) => other.run - one.run || other.time - one.time)
    .map(({ path }) => path)
}
