import type { WebSocket } from 'ws'
import type { Engine } from '#packages/engine'
import type { FetchLike } from '#packages/store'

/**
 * All that the app takes from outside. Each member is read at each use, so that a replay or a test
 * can put its own in the place of one.
 */
export interface World {
  env: NodeJS.ProcessEnv
  /** The engine’s clock, for records and views. */
  now(): number
  /** The wall clock, for what is signed and for frame numbers. */
  wall(): number
  fetch: FetchLike
  WebSocket: typeof WebSocket
  /** The first and the longest wait before the relay is dialled again, in milliseconds. */
  backoff: { first: number; most: number }
  /** Milliseconds between two looks at a joining. */
  poll: number
  /** `done` when it ended, which a program that isn’t here does at once. */
  start(command: string, args: string[]): { stop(): void; done?: Promise<unknown> }
  /** This computer’s model, such as "MacBookPro18,3". */
  model?(): string | undefined
  /** A name given to this device. */
  name?(): string | undefined
  home?(e: Engine): HomeNamed
}

export interface HomeNamed {
  name?: string
  /** The path of its picture. */
  picture?: string
}
