import { type FunctionContext, TessaryError } from '#packages/contracts'
import { toolBehind } from '../../asks/grant-draft.ts'
import { subjectWords } from '../../files/file-tools.ts'
import { pileFor } from '../../places/workspace.ts'
import { asksPassword } from '../../play/session/lines.ts'
import type { CardOf } from '../../types/play.ts'
import { cardOfCall } from '../whose-call.ts'

type Call = Pick<FunctionContext, 'caller'>

/** Which card of a tool a call means. Throws 404 for an experiment that isn’t there. */
export function cardMeant(call: Call, experiment?: string): CardOf {
  // An automation’s card is keyed like an experiment’s, and nobody else’s to name.
  if (experiment !== undefined) pileFor(experiment)
  return cardOfCall(call, experiment)
}

/** Throws 409 when a program asks for a password and it isn’t the person who types. */
export function refuseAtPassword({ caller }: Call, tool: string, card: CardOf) {
  if (caller.user || !asksPassword(tool, card)) return
  throw new TessaryError(
    `${subjectWords(toolBehind(tool))} asks for a password: the person types it on its card, never an agent.`,
    { status: 409 },
  )
}
