import { notHereYet } from '../not-here-yet.ts'

/** What one item of a trigger’s source is called: "message", "file". */
export function itemWord(_source: string): string {
  return notHereYet('itemWord')
}
