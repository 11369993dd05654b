/** Lets through no more than `most` pieces of work at once; the others wait in their order. */
export function fewAtOnce(most: number) {
  const waiting: (() => void)[] = []
  let free = most

  return async <Result>(work: () => Promise<Result>): Promise<Result> => {
    if (free > 0) free--
    else await new Promise<void>((go) => waiting.push(go))
    try {
      return await work()
    } finally {
      const next = waiting.shift()
      if (next) next()
      else free++
    }
  }
}
