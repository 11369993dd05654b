import { usd } from '#packages/contracts'
import { MESSAGE } from '../../facts/prices.ts'
import { ROLE_DEFAULTS } from '../../facts/role-defaults.ts'
import { runParts } from '../../facts/run-id.ts'
import type { TokenRates, UnitPrice } from '../../facts/types.ts'
import type { Library } from '../../library/types.ts'
import type { AutomationModels, HelperChoice, PriceWords } from '../types.ts'
import type { PillModels } from './pill.ts'

/** The size of the message that prices are counted on. */
export const MESSAGE_WORDS = `a message of about ${wordsOf(MESSAGE.in)} words in and ${wordsOf(MESSAGE.out)} out`

/** The models that an automation uses where its steps name none. */
export function automationModels({
  library,
  who,
}: Pick<PillModels, 'library' | 'who'>): AutomationModels {
  const judge = who.modelFor('judge') ?? library.forRole('judge')?.id
  return {
    llm: who.runFor('*', 'automations') ?? who.modelFor('automations') ?? ROLE_DEFAULTS.writer,
    ...(judge && { judge }),
    code: { claude: helperDefault({ who }, 'claude-code'), codex: helperDefault({ who }, 'codex') },
  }
}

/** What a coding helper runs on when a step only names the helper. */
export function helperDefault({ who }: Pick<PillModels, 'who'>, helper: string): HelperChoice {
  const models =
    who
      .helpers()
      .find(({ id }) => id === helper)
      ?.models.map(({ id }) => id) ?? []
  const worker = who('code', 'changes')
  const now = !('refused' in worker) && worker.helper === helper ? worker.model : undefined
  const model = now && models.includes(now) ? now : who.usualFor('code', 'changes', helper)
  return { model: model ? `@${helper}/${model}` : null, models }
}

/** What a model costs, for the cost lines of automations. */
export function priceWords(
  library: Pick<Library, 'run' | 'anyRunOf' | 'resolve'>,
  id: string,
): PriceWords {
  const run = library.run(id) ?? library.anyRunOf(id)?.run
  const model = run ?? library.resolve(id)
  const name = model?.name ?? runParts(id)?.model ?? id
  if (run?.tier === 'free') {
    return { name, words: 'free, on a model of your own', free: true, measured: true }
  }
  const tokens = model?.tokens && perMillion(model.tokens)
  const words = (model?.price && perThousand(model.price, tokens)) ?? tokens
  const unmeasured = 'unmeasured: the library has no price for it'
  return { name, words: words ?? unmeasured, free: false, measured: words !== undefined }
}

function perThousand({ usd: price, per }: UnitPrice, tokens: string | undefined) {
  if (price <= 0 || (per !== 'message' && per !== 'question')) return undefined
  return `about ${usd(price * 1000)} per 1,000 ${per}s${tokens ? ` (${tokens})` : ''}`
}

function perMillion(rates: TokenRates) {
  if (rates.in <= 0) return undefined
  const out = rates.out > 0 ? `${usd(rates.out * 1e6)} out` : 'nothing out'
  return `${usd(rates.in * 1e6)} per million tokens in, ${out}`
}

/** Four tokens are about three words; to the hundred. */
function wordsOf(tokens: number) {
  return (Math.round((tokens * 0.75) / 100) * 100).toLocaleString('en-US')
}
