/** The most steps and items that go on at one turn of the engine’s loop. */
const AT_A_TURN = 100

/**
 * Lets steps and items go on a few at each turn of the engine’s loop, in the order they come. All
 * items of a loop begin together, and thousands that wait for nothing would otherwise hold up
 * every other request until the last had ended.
 */
export function turns() {
  const waiting: (() => void)[] = []
  let spare = AT_A_TURN
  let isCounting = false

  function nextTurn(): void {
    const next = waiting.splice(0, AT_A_TURN)
    spare = AT_A_TURN - next.length
    isCounting = next.length > 0
    if (isCounting) setImmediate(nextTurn)
    for (const go of next) go()
  }

  return async (): Promise<void> => {
    if (spare === 0) return new Promise((go) => waiting.push(go))
    spare -= 1
    if (!isCounting) setImmediate(nextTurn)
    isCounting = true
  }
}
