import { line } from '#packages/contracts'

const MOST = 240

/** An agent’s reply as its task’s summary. */
export function shortOf(text: string): string {
  return line(text, MOST)
}
