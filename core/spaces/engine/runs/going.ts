import { perEngine } from '#packages/engine'

interface GoingRun {
  automation: string
  /** Null for the working copy. */
  revision: number | null
  /** The functions that its approved program names; none unless it is approved and not paused. */
  calls: ReadonlySet<string>
}

/** The runs that are no tries, by their id, exactly as long as they go. */
export const goingRuns = perEngine(() => new Map<string, GoingRun>())

/** A run of the automation goes on that isn’t a try. */
export function isGoing(automation: string): boolean {
  return goingRun(automation) !== undefined
}

export function goingRun(automation: string): string | undefined {
  return [...goingRuns()].find(([, run]) => run.automation === automation)?.[0]
}
