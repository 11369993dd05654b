/** How long what a program said counts, in milliseconds: lists are asked for again and again. */
const KEPT_MS = 30_000

/** Shares one answer among all who ask, until it is too old. */
export function keptAnswer<Answer>(ask: () => Promise<Answer>, now: () => number) {
  let kept: { answer: Promise<Answer>; at: number } | undefined

  return {
    get(fresh = false): Promise<Answer> {
      if (fresh || !kept || now() - kept.at >= KEPT_MS) kept = { answer: ask(), at: now() }
      return kept.answer
    },
    forget() {
      kept = undefined
    },
  }
}
