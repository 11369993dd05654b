import { notHereYet } from '../not-here-yet.ts'
import type { CodeSession } from '../types.ts'

/** Lets the step that runs finish, unless `now`. */
export async function stopSession(
  _session: CodeSession,
  _options: { now?: boolean } = {},
): Promise<void> {
  return notHereYet('stopSession')
}

/** Every turn, at once. */
export function stopAll(): void {
  notHereYet('stopAll')
}

/** Once none of these sessions is active or has a turn in progress; all of them when none is named. */
export async function settled(_ms = 20_000, _sessions?: readonly string[]): Promise<void> {
  return notHereYet('settled')
}
