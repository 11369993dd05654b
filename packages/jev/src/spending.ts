import { TessaryError } from '#packages/contracts'
import {
  HOUSE_PROVIDER,
  type LibraryModel,
  type ModelsCore,
  noPrice,
  type RoleName,
  runId,
} from '#packages/models'

const LETTERS_A_TOKEN = 3.5
/** The tokens of state that one question’s price covers. */
const QUESTION_TOKENS = 500

/**
 * Refuses (402) a judgement without a price, or one that would pass the month’s limit. Its price
 * counts against that until the function that this gives is called, once the real cost is noted.
 */
export async function checkSpending(
  { library, who }: ModelsCore,
  model: LibraryModel,
  asked: { stateLength: number; count: number; work?: RoleName },
): Promise<() => void> {
  const price = library.run(runId(HOUSE_PROVIDER, model.id))?.price ?? model.price
  if (!price) {
    throw new TessaryError(noPrice(model.name), { status: 402 })
  }

  const units = Math.max(1, asked.stateLength / LETTERS_A_TOKEN / QUESTION_TOKENS)
  const dollars = price.usd * units * asked.count
  return who.holdFor(dollars, asked.work ?? { app: '*', role: 'judge' }, HOUSE_PROVIDER)
}
