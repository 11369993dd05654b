import { hasChrome, perEngine } from '#packages/engine'
import { pageTaker } from './take-page.ts'

/** The one Chrome that takes Design’s pictures; undefined on a computer without any. */
export const picturer = perEngine((e) => {
  if (!hasChrome()) return undefined
  let closed = false
  const taker = pageTaker({ stopped: () => closed })
  e.onClose(() => {
    // Else the pictures that still wait would start it again.
    closed = true
    taker.close()
  })
  return taker
})

export function canPicture(): boolean {
  return picturer() !== undefined
}

/** The next picture starts it again. */
export function closeRenderer() {
  picturer()?.close()
}
