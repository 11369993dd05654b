import type { HelperId } from '#packages/helpers'
import { notHereYet } from '../not-here-yet.ts'
import type { CodeHome, CodeProject, PastSession, ProjectView } from '../types.ts'

export async function projectOut(
  _project: CodeProject,
  _past?: readonly PastSession[],
): Promise<ProjectView> {
  return notHereYet('projectOut')
}

export async function home(): Promise<CodeHome> {
  return notHereYet('home')
}

/** Who does a project’s work when nobody is named. */
export function helperFor(_project: CodeProject): HelperId | undefined {
  return notHereYet('helperFor')
}
