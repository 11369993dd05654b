import type { Context, Hono, MiddlewareHandler } from 'hono'
import type { WSContext, WSMessageReceive } from 'hono/ws'
import type { Engine } from './engine.ts'

/**
 * The engine’s one way in. `request(path, init, environment)` answers in process; with the
 * environment of an own call it needs no token.
 */
export type Door = Hono

/** What a socket’s route does at each event; what fails there is logged. */
export interface SocketEvents {
  onOpen?(event: Event, socket: WSContext): Promise<void> | void
  onMessage?(event: MessageEvent<WSMessageReceive>, socket: WSContext): Promise<void> | void
  onClose?(): Promise<void> | void
  onError?(): Promise<void> | void
}

/** Makes a web-socket endpoint of a route’s handler, which is given the request. */
export type Socket = (
  handler: (request: Context) => SocketEvents | Promise<SocketEvents>,
) => MiddlewareHandler

/**
 * A key that opens GET requests below the paths given, each ending in "/", as the query’s `key`:
 * for pages whose own scripts mustn’t learn the door’s token. The same paths have the same key.
 */
export type PageKey = (prefixes: readonly string[]) => string

/** The answer to any failed request, its keys in this order. */
export interface ErrorBody {
  error: string
  /** The same line again. */
  line: string
  detail?: string
  fix?: string
}

/** An app’s share of the rail’s state. */
export interface AppSignals {
  working?: string[]
  amber?: string[]
  rose?: string[]
  for?: Record<string, string>
  /** One number counts for the app itself; a record counts by id. */
  busy?: number | Record<string, number>
  today?: unknown[]
}

/** The rail’s state. */
export interface Signals {
  /** Apps at work. */
  working: string[]
  /** Apps with something waiting for the person. */
  amber: string[]
  /** Apps with a failure that the person hasn’t seen. */
  rose: string[]
  /** By app: whom or what it works for, in words. */
  for: Record<string, string>
  /** By id: how many things are at work, each above 0. */
  busy: Record<string, number>
  /** By app, only when one gave it. */
  today?: Record<string, unknown[]>
}

/** What an app may have to do with the door and the engine’s life. */
export interface AppParts {
  routes?(door: Door, e: Engine, more: { socket: Socket; pageKey: PageKey }): void
  signals?(e: Engine): AppSignals | undefined
  reset?(e: Engine): Promise<void> | void
}

export interface DoorOptions {
  /** What every request from outside must carry. */
  token: string
  /** In load order; for one method and path the first registered answers. */
  apps: (AppParts & { id: string })[]
  /** The person’s name for the welcome. */
  person?(): Promise<string | undefined> | string | undefined
  /** Only pages of this computer are answered across origins; absent: every origin. */
  cors?: 'loopback'
}

/** The first-run setup; the window keeps more in it than the engine reads. */
export interface Setup {
  /** "welcome" at first, "done" after the first chat message. */
  step: string
  /** Pinned extensions, in the rail’s order. */
  pins: string[]
  [more: string]: unknown
}

/** Where the window was. */
export interface Places {
  at: string | null
  /** By workspace: the last place shown in it ("#/…"). */
  last: Record<string, string>
}
