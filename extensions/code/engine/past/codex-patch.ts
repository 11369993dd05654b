import { notHereYet } from '../not-here-yet.ts'

/** The latest patch in a Codex session’s own file that touches one of the paths. */
export async function codexPatch(
  _id: string,
  _paths: readonly string[],
  _env: NodeJS.ProcessEnv,
): Promise<string | null> {
  return notHereYet('codexPatch')
}
