import type { EngineEvent } from '#packages/contracts'

export type Listener = (events: EngineEvent[]) => void

/** Tells what changes in the engine, until the function that it answers is called. */
export function hear(_listener: Listener): () => void {
  return () => {}
}
