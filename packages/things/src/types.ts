import type { NewThing, Thing, ThingRef, UseAnswer } from '#packages/contracts'

export type UseHandler = (thing: Thing, body: unknown) => Promise<UseAnswer> | UseAnswer

export interface Things {
  add(fields: NewThing): Thing
  /** Many in one transaction. */
  addAll(fields: NewThing[]): Thing[]
  get(id: string): Thing | undefined
  /** By ids as calls name them, with or without the app in front; `missing` are no things. */
  named(ids: string[]): { things: Thing[]; missing: string[] }
  ref(thing: ThingRef): ThingRef
  /** All that belong to a thing, as a design’s screens do. */
  inside(id: string): Thing[]
  /** The latest first; 1,000 at most when no limit is given, all with a limit of -1. */
  byApp(app: string, limit?: number): Thing[]
  recent(since?: number, limit?: number): Thing[]
  /** With `content`, the owning app first deletes what the thing stands for. */
  remove(id: string, content?: boolean): Promise<void>
  onUse(app: string, handler: UseHandler): void
  use(id: string, to: string, body?: unknown): Promise<UseAnswer | undefined>
  /** For a thing built only for this one hand-over. */
  hand(thing: Thing, to: string, body?: unknown): Promise<UseAnswer>
  onDelete(app: string, handler: (thing: Thing) => Promise<void> | void): void
  /** Spaces sets `of`: the spaces that claim a thing. */
  spacesOf: { of: (thing: string) => string[] }
  /** Has every app list its things again, now; gives their number. */
  rebuild(): number
  clear(): void
}
