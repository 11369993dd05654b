import { inTurn } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { Clock } from '#packages/store'
import { design } from '../store/design.ts'

const PACE_MS = 2000

/** One line for all imports of an engine: Figma slows an account down that asks for many pictures. */
const queue = perEngine(() => ({ next: inTurn(), ended: 0 }))

/** Asks Figma for pictures once those before have ended, and two seconds after the last. */
export function inPictureQueue<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  const line = queue()
  return line.next(async () => {
    const rest = line.ended + PACE_MS - Clock.now()
    if (rest > 0) await design().e.sleep(rest)
    try {
      return await ask()
    } finally {
      line.ended = Clock.now()
    }
  })
}
