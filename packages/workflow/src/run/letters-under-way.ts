/** About 100 MB. */
const MOST_LETTERS = 50_000_000

/**
 * Has steps make what they send only while all that is under way stays below a number of letters:
 * each item of a loop may hold the same long text again. The number of steps is no measure, since a
 * call may wait days for the person. `turn` lets one go on that had to wait.
 */
export function lettersUnderWay(turn: () => Promise<void>) {
  const waiting: (() => void)[] = []
  let letters = 0

  return async <Sent, Result>(
    make: () => Sent,
    send: (made: Sent) => Promise<Result>,
  ): Promise<Result> => {
    while (letters >= MOST_LETTERS) {
      await new Promise<void>((go) => waiting.push(go))
      await turn()
    }
    const sent = make()
    const own = lettersIn(sent)
    letters += own
    // There may be room for more than one when a long one has ended.
    if (letters < MOST_LETTERS) waiting.shift()?.()
    try {
      return await send(sent)
    } finally {
      letters -= own
      waiting.shift()?.()
    }
  }
}

/** In all its texts, however deep they lie. */
function lettersIn(value: unknown): number {
  const parts = [value]
  let letters = 0
  for (const part of parts) {
    if (typeof part === 'string') letters += part.length
    if (typeof part !== 'object' || part === null) continue
    for (const inside of Object.values(part)) parts.push(inside)
  }
  return letters
}
