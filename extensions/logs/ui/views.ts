import type { EngineEvent } from '#packages/contracts'
import { type Reading, routeOf, useKnown, useRead } from '#packages/ui'
import type { LogsToday } from '../engine/today.ts'

/** A run began, went on or ended, or a failure was opened. */
export function changesRuns({ kind }: EngineEvent): boolean {
  return kind === 'run' || kind === 'signals'
}

export function useToday(): Reading<LogsToday> {
  return useRead('/logs/today', changesRuns)
}

export function placeOfRun(id: string): string {
  return routeOf('run', id)
}

/** What a workspace or a connector is called. */
export function useNameOf(): (app: string) => string {
  const { extensions = [], connectors = [] } = useKnown() ?? {}
  return (app) => [...extensions, ...connectors].find(({ id }) => id === app)?.name ?? app
}
