import { notHereYet } from '../not-here-yet.ts'
import type { PastSession } from '../types.ts'

/** The sessions that the helpers kept themselves, by folder, newest first. */
export async function pastOf(
  _folders: readonly string[],
  _env: NodeJS.ProcessEnv,
  _options: { wait?: boolean } = {},
): Promise<Map<string, PastSession[]>> {
  return notHereYet('pastOf')
}
