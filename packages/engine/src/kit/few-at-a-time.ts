/** Works through a list a few at a time, and answers in the list’s order. */
export async function fewAtATime<Entry, Result>(
  list: Entry[],
  work: (entry: Entry) => Promise<Result>,
  few = 4,
): Promise<Result[]> {
  const results: Result[] = []
  const rest = list.entries()
  const worker = async () => {
    for (const [at, entry] of rest) results[at] = await work(entry)
  }
  await Promise.all(Array.from({ length: few }, worker))
  return results
}
