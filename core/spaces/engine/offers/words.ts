import { notHereYet } from '../not-here-yet.ts'

/** The kind in words, as it stands in a sentence: "Slack channel". */
export function nounOf(_kind: string): string {
  return notHereYet('nounOf')
}

/** The same with its article: "a Slack channel". */
export function aOf(_kind: string): string {
  return notHereYet('aOf')
}
