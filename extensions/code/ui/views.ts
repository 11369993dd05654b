import type { EngineEvent } from '#packages/contracts'
import { type Reading, useRead } from '#packages/ui'
import type { CodeHome } from '../engine/types.ts'

/** The projects with their sessions, and the helpers. */
export function useHome(): Reading<CodeHome> {
  return useRead<CodeHome>('/code/home', changesCode)
}

export function changesCode(event: EngineEvent): boolean {
  return event.kind === 'app' && event.app === 'code'
}
