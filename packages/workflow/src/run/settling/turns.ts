/** How long steps and items go on before the engine’s loop has its turn, in ms. */
const TURN_MS = 10

/**
 * Lets steps and items go on for some milliseconds at each turn of the engine’s loop, in the order
 * they come. All items of a loop begin together, and thousands that wait for nothing, or a few that
 * make long texts, would otherwise hold up every other request until the last had ended.
 */
export function turns() {
  let waiting: (() => void)[] = []
  let began: number | undefined

  /** Since the engine’s loop had its turn. */
  function spentMs(): number {
    if (began === undefined) setImmediate(() => (began = undefined))
    began ??= performance.now()
    return performance.now() - began
  }

  async function letGo(): Promise<void> {
    // Who comes meanwhile stands at its end.
    for (const go of waiting) {
      while (spentMs() >= TURN_MS) await new Promise(setImmediate)
      go()
      // It goes on within this breath: only then the clock tells how long that took.
      await undefined
    }
    waiting = []
  }

  return (): Promise<void> =>
    new Promise((go) => {
      waiting.push(go)
      if (waiting.length === 1) void letGo()
    })
}
