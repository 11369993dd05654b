import { settings } from '../bound.ts'

/** What the engine asks at each start of a home that came from another computer. */
const ASK = 'home-copied'

/** What acts by itself still waits for the person to say that the home works here now. */
export function isCopied(): boolean {
  return !settings().e.computer.isOwn()
}

/** Says so for the person, also after they had answered that it doesn’t. */
export function worksHere(): string {
  const { asks } = settings().e
  const ask = asks.get(ASK)
  if (ask && isCopied()) {
    const { answer: _, ...again } = ask
    asks.add(again)
    asks.answer(ASK, 'yes')
  }
  return 'This home works here. Automations and linked devices go on.'
}
