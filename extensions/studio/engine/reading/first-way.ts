/**
 * What the first way that works answers. When none does, the last one’s failure counts. Who stops
 * the work stops all its ways.
 */
export async function firstWay<Answer>(
  signal: AbortSignal | undefined,
  ways: (() => Promise<Answer>)[],
): Promise<Answer> {
  let failure: unknown
  for (const way of ways) {
    signal?.throwIfAborted()
    try {
      return await way()
    } catch (error) {
      failure = error
    }
  }
  throw failure
}
