import type { HelperId } from '#packages/helpers'
import { notHereYet } from '../not-here-yet.ts'
import type { SessionItem } from '../types.ts'

export async function transcript(
  _helper: HelperId,
  _id: string,
  _folder: string,
  _env: NodeJS.ProcessEnv,
): Promise<SessionItem[]> {
  return notHereYet('transcript')
}
