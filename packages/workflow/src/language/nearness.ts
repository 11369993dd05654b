import { notHereYet } from '../not-here-yet.ts'

/** The nearest names, the nearest first; of equally near ones in the order of the alphabet. */
export function nearest(_wanted: string, _names: Iterable<string>, _count: number): string[] {
  return notHereYet('nearest')
}

/** The one name that is near enough to offer in place of a wrong one. */
export function closeTo(_wanted: string, _names: Iterable<string>): string | undefined {
  return notHereYet('closeTo')
}
