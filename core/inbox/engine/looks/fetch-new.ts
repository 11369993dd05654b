import { notHereYet } from '../not-here-yet.ts'
import type { Fetched, InboxSource } from '../types.ts'

/** Only ever called inside `oneLook`. */
export function fetchNew(): Promise<Fetched> {
  return notHereYet('fetchNew')
}

/** An account that is undefined stands for a service without any. */
export function accountsOf(
  _source: InboxSource,
  _service: string,
): Promise<(string | undefined)[]> {
  return notHereYet('accountsOf')
}
