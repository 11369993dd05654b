import { hasChrome, perEngine } from '#packages/engine'
import { pageTaker } from './take-page.ts'

/** The one Chrome that takes Design’s pictures; undefined on a computer without any. */
export const picturer = perEngine(() => (hasChrome() ? pageTaker() : undefined))

export function canPicture(): boolean {
  return picturer() !== undefined
}

/** The next picture starts it again. */
export function closeRenderer() {
  picturer()?.close()
}
