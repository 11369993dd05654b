import type { By, FunctionContext, FunctionResult } from '#packages/contracts'
import type { FileEdits } from '#packages/programs'
import type { SpaceRow } from '#packages/spaces'

/** What an action is given: the space, and as much as its caller said. */
export interface Asked {
  space: SpaceRow
  ctx: FunctionContext
  want?: string | undefined
  revision?: number | undefined
  hash?: string | undefined
  files?: FileEdits | undefined
  trigger?:
    | {
        source?: string | string[] | undefined
        every?: string | undefined
        webhook?: boolean | undefined
      }
    | null
    | undefined
  values?: Record<string, unknown> | undefined
  by?: By | undefined
  attach?: string[] | undefined
  run?: string | undefined
  limit?: number | undefined
  before?: number | undefined
}

/** An action on the automation of this name. */
export type Act = (asked: Asked & { name: string }) => Promise<FunctionResult> | FunctionResult
