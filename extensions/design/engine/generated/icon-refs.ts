/** An icon named in a source: the ref, its set and its name stand in `groups`. */
export const ICON_REF =
  /(?<quote>['"`])(?<ref>(?<set>[a-z][a-z0-9-]*)\/[a-z0-9][a-z0-9-]*)\k<quote>/g

/** The icons that the design’s sources name, such as "lucide/store", each once and sorted. */
export function iconRefs(_dir: string): string[] {
  throw new Error('not here yet')
}
