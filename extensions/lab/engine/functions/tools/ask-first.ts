import { closedAnswer } from '#packages/asks'
import type { AskFields, FunctionContext, FunctionResult } from '#packages/contracts'
import { refusalOf, stoppedRefusal } from '../../asks/refusals.ts'

interface YesOrNo extends Pick<AskFields, 'title' | 'sub' | 'facts' | 'why'> {
  /** The words on the yes. */
  go: string
  saidNo: string
  /** The call’s summary after a no. */
  not: string
}

/** Asks the person before somebody else changes this computer; undefined once the call may go on. */
export async function askFirst(
  { caller, ask }: Pick<FunctionContext, 'caller' | 'ask'>,
  { go, not, ...draft }: YesOrNo,
): Promise<FunctionResult | undefined> {
  if (caller.user) return undefined
  const answer = await ask({
    ...draft,
    answers: [
      { value: 'yes', label: go, kind: 'go' },
      { value: 'no', label: 'Don’t', kind: 'quiet' },
    ],
  })
  if (closedAnswer(answer)) return stoppedRefusal()
  return answer.value === 'yes' ? undefined : refusalOf(not, draft.saidNo)
}
