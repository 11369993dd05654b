import type { TargetId } from '#packages/parts/src/design/devices.ts'

export interface TargetAsk {
  /** The person’s words. */
  request: string
  /** The target on screen when the person asked. */
  on?: TargetId
  /** The one screen that the request is for. */
  screen?: string
  isNew?: boolean
  /** The one target that a new screen is for. */
  only?: TargetId
  /** Targets that the request adds to the design. */
  added?: TargetId[]
}

/** What a drawer is told about targets, ahead of a request. */
export function targetLines(_dir: string, _ask: TargetAsk): string {
  throw new Error('not here yet')
}

export function targetsLine(_targets: readonly TargetId[]): string {
  throw new Error('not here yet')
}
