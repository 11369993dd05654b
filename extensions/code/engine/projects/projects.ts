import type { HelperId } from '#packages/helpers'
import { notHereYet } from '../not-here-yet.ts'
import type { CodeProject } from '../types.ts'

/** Those that aren’t taken out, in the order of Code’s list. */
export function projects(): CodeProject[] {
  return notHereYet('projects')
}

/** By id, name or folder. Throws 404 for one that is missing or taken out. */
export function projectOf(_key: string): CodeProject {
  return notHereYet('projectOf')
}

export function kindOf(_folder: string): CodeProject['kind'] {
  return notHereYet('kindOf')
}

/** Answers the project that has the folder already, put back if it was taken out. */
export function addProject(_path: string): CodeProject {
  return notHereYet('addProject')
}

/** Where new projects and imports go. */
export function parentFolder(): string {
  return notHereYet('parentFolder')
}

/** A folder with git and a README. */
export async function newProject(_name: string, _parent?: string): Promise<CodeProject> {
  return notHereYet('newProject')
}

export function setProject(
  _project: CodeProject,
  _patch: { name?: string; helper?: HelperId | null },
): CodeProject {
  return notHereYet('setProject')
}

/** Hidden, and restorable until it is removed for good. */
export function takeOut(_project: CodeProject): void {
  notHereYet('takeOut')
}

export function putBack(_key: string): CodeProject {
  return notHereYet('putBack')
}
