import { perEngine } from '#packages/engine'
import { systemDark } from '#packages/os'

const state = perEngine((): { dark?: boolean } => ({}))

/** Keeps how the person’s window looks, as it tells with a request. */
export function keepDark(dark: unknown) {
  if (typeof dark === 'boolean') state().dark = dark
}

/** Whether pictures are to be dark, where the theme leaves it open. */
export function windowDark(): boolean {
  return state().dark ?? systemDark()
}
