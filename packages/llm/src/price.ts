import { TessaryError } from '#packages/contracts'
import {
  type LibraryModel,
  type ModelsCore,
  noPrice,
  type RoleName,
  type TokenRates,
  type Wire,
  type WireAnswer,
  type WireWay,
} from '#packages/models'

const LETTERS_A_TOKEN = 3.5

export function tokensIn(text: string): number {
  return Math.ceil(text.length / LETTERS_A_TOKEN)
}

/**
 * Refuses (402) a call without a price, or one that would pass the month’s limit. Its estimate
 * counts against that until the function that this gives is called, once the real cost is noted.
 */
export async function checkPrice(
  models: ModelsCore,
  { wire, conn }: WireWay,
  model: LibraryModel,
  tokens: TokenRates,
  work?: RoleName,
): Promise<() => void> {
  if (wire.free) return () => {}
  if (!wire.price && (!model.price || runsFree(model))) {
    throw new TessaryError(noPrice(`${model.name} on ${conn.name}`), {
      fix: 'Pick another model in Models.',
      status: 402,
    })
  }

  const dollars = dollarsFor(tokens, ratesOf(wire, model)) ?? 0
  return models.who.holdFor(dollars, work, conn.id)
}

/** What an answer to `asked` tokens cost, in dollars; null when it can’t be told. */
export function chargeOf(
  { wire }: WireWay,
  model: LibraryModel,
  answer: WireAnswer,
  asked: number,
) {
  if (wire.free) return 0
  if (answer.cost !== null) return answer.cost
  const ended = answer.finish !== null && answer.finish !== 'stopped'
  const usage = ended ? answer.usage : usedUntil(answer, asked)
  return usage && dollarsFor(usage, ratesOf(wire, model))
}

/** Services tell at the end what was used: of an answer that didn’t come to it, it is estimated. */
function usedUntil({ usage, text, calls }: WireAnswer, asked: number): TokenRates | null {
  const answerTokens = tokensIn([text, ...calls.map((call) => call.arguments)].join(''))
  if (usage.in + usage.out + answerTokens === 0) return null
  // Only Anthropic counts the prompt first, and takes a tenth for what it had in its cache:
  // https://platform.claude.com/docs/en/build-with-claude/prompt-caching
  const saved = (usage.cached ?? 0) * 0.9
  return { in: (usage.in || asked) - saved, out: Math.max(usage.out, answerTokens) }
}

function ratesOf({ price }: Wire, model: LibraryModel) {
  return price ?? (runsFree(model) ? undefined : model.tokens)
}

/** The model’s price is then that of its free run, and says nothing of a connection that is paid. */
function runsFree({ runs }: LibraryModel) {
  return runs[0]?.tier === 'free'
}

function dollarsFor(tokens: TokenRates, rates?: TokenRates): number | null {
  return rates ? tokens.in * rates.in + tokens.out * rates.out : null
}
