/** Runs one piece of work after another, in the order asked. A failure is its own caller’s alone. */
export function inTurn() {
  let last: Promise<unknown> = Promise.resolve()

  return <Answer>(work: () => Promise<Answer>): Promise<Answer> => {
    const turn = last.then(work)
    last = turn.catch(() => {})
    return turn
  }
}
