import type { HelperId } from '#packages/helpers'
import { notHereYet } from '../not-here-yet.ts'
import type { CodeProject, GivenPicks, HelperPicks, ProjectPicks } from '../types.ts'

export function projectPicks(_project: CodeProject): ProjectPicks {
  return notHereYet('projectPicks')
}

export function picksFor(_project: CodeProject, _helper: HelperId): HelperPicks {
  return notHereYet('picksFor')
}

/** Keeps nothing when one of the picks is refused. */
export function remember(
  _project: CodeProject,
  _helper: HelperId,
  _picks: GivenPicks,
): ProjectPicks {
  return notHereYet('remember')
}

/** When the project is removed for good. */
export function forgetPicks(_project: string): void {
  notHereYet('forgetPicks')
}
