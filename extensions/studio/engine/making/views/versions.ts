import type { MakingRequest } from '../types/records.ts'

/** A project’s requests by their first version, each group in the order in which it was sent. */
export function versionGroups(requests: readonly MakingRequest[]): MakingRequest[][] {
  return [...Map.groupBy(requests, ({ head }) => head).values()]
}

/** The last of each: what the project shows. */
export function newestVersions(requests: readonly MakingRequest[]): MakingRequest[] {
  return versionGroups(requests).flatMap((versions) => versions.at(-1) ?? [])
}
