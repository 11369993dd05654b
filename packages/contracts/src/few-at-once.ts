/** Does work in the order it comes, no more than `most` at once. */
export function fewAtOnce(most: number) {
  const waiting: (() => void)[] = []
  let going = 0

  return async <Result>(work: () => Promise<Result>): Promise<Result> => {
    if (going === most) await new Promise<void>((go) => waiting.push(go))
    else going += 1
    try {
      return await work()
    } finally {
      // Who waits takes this one’s place.
      const next = waiting.shift()
      if (next) next()
      else going -= 1
    }
  }
}
