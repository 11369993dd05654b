import type { Programs } from '#packages/engine'
import type { FetchLike } from '#packages/store/light.ts'
import { notBuilt } from '../not-built.ts'
import type { PlayedWorld, SlackMessage } from '../types/index.ts'

export interface RealTap {
  fetch: FetchLike
  programs: Programs
  /** Dollars, by service. */
  cost: Record<string, number>
  calls(): number
  made: { slack: SlackMessage }[]
  /** Hears a line that a coding helper printed. */
  helperLine(line: string): void
  /** The helpers’ turns that ended. */
  turns(): number
}

/** Counts what a real run spends and posts, and keeps nothing else. */
export function realTap(options: {
  world: PlayedWorld
  /** The name of a key by its value. */
  nameOf(value: string): string | null
}): RealTap {
  return notBuilt('realTap', options)
}
