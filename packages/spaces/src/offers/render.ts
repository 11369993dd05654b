import { notHereYet } from '../not-here-yet.ts'

/** A template filled with a row’s fields; `strict`: empty as soon as one of them is. */
export function render(_template: string, _row: Record<string, unknown>, _strict = false): string {
  return notHereYet('render')
}
