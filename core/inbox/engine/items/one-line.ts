import { line } from '#packages/contracts'

/** What isn’t text counts as empty: automations write these. */
export function oneLine(value: unknown, most = Number.POSITIVE_INFINITY): string {
  return line(typeof value === 'string' ? value : '', most)
}
