import type { ToolCall } from '#packages/agent'
import { notBuilt } from '../engine/not-built.ts'
import type { MakerState } from '../engine/types/maker.ts'

/** Refuses to write where only the engine writes; undefined lets the call pass. */
export function guard(call: ToolCall, state: MakerState): string | undefined {
  return notBuilt('guard', call, state)
}
