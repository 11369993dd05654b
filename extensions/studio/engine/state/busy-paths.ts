import { perEngine } from '#packages/engine'

/** Paths as records hold them, each with how many work on it. */
const busy = perEngine(() => new Map<string, number>())

/** Whether Studio itself is writing there: what the scan finds isn’t the person’s doing. */
export function busyPath(path: string): boolean {
  return busy().has(path)
}

/** Has the scan pass over the paths until the work has ended and its records are written. */
export async function whileBusy<Answer>(
  paths: string[],
  work: () => Promise<Answer>,
): Promise<Answer> {
  const counts = busy()
  for (const path of paths) counts.set(path, (counts.get(path) ?? 0) + 1)
  try {
    return await work()
  } finally {
    for (const path of paths) {
      const others = (counts.get(path) ?? 1) - 1
      if (others > 0) counts.set(path, others)
      else counts.delete(path)
    }
  }
}
