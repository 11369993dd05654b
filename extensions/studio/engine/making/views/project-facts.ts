import { partOf } from '../rules/parts.ts'
import { toMillionth } from '../rules/to-millionth.ts'
import type { MakingKind } from '../types/grid.ts'
import type { MakingProject, MakingRequest } from '../types/records.ts'
import { chargedFor } from './charged.ts'

/** What it makes: by its newest request, else by how it was started. */
export function kindOfProject(
  { part }: MakingProject,
  requests: readonly MakingRequest[],
): MakingKind {
  return partOf(requests.at(-1)?.part ?? part)?.kind ?? partOf(part)?.kind ?? 'image'
}

/** What all its requests cost, older versions too. */
export function spentOn(requests: readonly MakingRequest[]): number {
  return toMillionth(requests.reduce((sum, request) => sum + chargedFor(request), 0))
}

/** Its last change, or that of one of its requests. */
export function lastChange(project: MakingProject, requests: readonly MakingRequest[]): number {
  return requests.reduce(
    (latest, { at, finished = 0 }) => Math.max(latest, at, finished),
    project.updated,
  )
}
