import type { Ring, RingAnswer } from '#packages/engine'
import { notBuilt } from './not-built.ts'
import type { PlatformNotification, PlatformWindow } from './platform/types.ts'

export interface RingParts {
  canNotify(): boolean
  makeNotification(title: string, body: string): PlatformNotification
  window(): PlatformWindow | undefined
  /** Opens the app window at a place, once the platform is ready and when there is none. */
  openAt(place: string): void
}

/** Shows notifications, each of which brings the window to its place when it is clicked. */
export function ringer(parts: RingParts): (body: unknown) => RingAnswer {
  return (body) => notBuilt('ringer', parts, body)
}

/** What the engine asked to be shown, in one line each; undefined without a title or a place. */
export function ringAskOf(body: unknown): Ring | undefined {
  return notBuilt('ringAskOf', body)
}
