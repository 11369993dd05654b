import { TessaryError } from '#packages/contracts'
import { request } from '#packages/ui'
import type { AccountsPage, Said } from '../../engine/types.ts'

/** What a press on the accounts answers: the page as it is then, unless it was refused. */
type Pressed = Said & { accounts?: AccountsPage }

/** Presses a route of Settings. A refusal is an answer there, and is thrown here. */
export async function pressSettings(path: string, body?: object): Promise<Pressed & { ok: true }> {
  const answer = await request<Pressed>('POST', `/settings/${path}`, body)
  if (answer.ok) return answer
  throw new TessaryError(answer.line, { fix: answer.fix })
}
