import { closedAnswer } from '#packages/asks'
import { type FunctionContext, lowerFirst, TessaryError, usd } from '#packages/contracts'
import { SERVICE_NAMES } from '../rules/kind-words.ts'
import type { PreparedRequest, Way } from '../types/ask.ts'

const SAID_NO = 'You said not now. Nothing was made or charged.'

/** Has the person pick one of two services. Throws when they pick none, or the run is stopped. */
export async function askForWay(
  { model, part, choices = [] }: PreparedRequest,
  ctx: Pick<FunctionContext, 'ask'>,
): Promise<Way> {
  const answer = await ctx.ask({
    title: 'Make it through OpenRouter or Runware?',
    sub: `${model.name} runs on both, for ${lowerFirst(part.label)} in Studio.`,
    answers: [
      ...choices.map(({ via, cost }) => ({
        value: via,
        label: SERVICE_NAMES[via] + (cost === null ? '' : ` · ${usd(cost)}`),
        kind: via === 'openrouter' ? ('go' as const) : ('plain' as const),
      })),
      { value: 'no', label: 'Not now', kind: 'quiet' },
    ],
    why: 'Studio never picks the company for you.',
    saidNo: SAID_NO,
  })
  if (closedAnswer(answer)) throw new TessaryError('Stopped before you answered.', { status: 499 })
  const picked = choices.find(({ via }) => via === answer.value)
  if (!picked) throw new TessaryError(SAID_NO, { status: 409 })
  return picked.via
}
