import { closedAnswer } from '#packages/asks'
import {
  blocked,
  type FunctionContext,
  line,
  present,
  TessaryError,
  usd,
} from '#packages/contracts'
import { throughWords } from '#packages/models'
import { models } from '../bound.ts'
import type { TextInput } from './text-input.ts'

/**
 * Asks the person whether an answer may spend. Gives the most that its whole turn may, in US
 * dollars, undefined for no ceiling; throws when they say no.
 */
export async function askToSpend(
  { model }: Pick<TextInput, 'model'>,
  { ask, caller }: Pick<FunctionContext, 'ask' | 'caller'>,
  estimate?: number,
): Promise<number | undefined> {
  const { e, core } = models()
  const { app } = caller
  const asker = e.known.extensions.find(({ id }) => id === app)?.name ?? app
  const run = core.library.run(model)
  const by = run ? `${run.name}, ${throughWords(run)}` : line(model, 60)
  const words = estimate === undefined ? '' : usd(estimate)
  const answer = await ask(
    present({
      title: `${asker ? `Let ${asker} spend` : 'Spend'} ${amountWords(estimate)}?`,
      sub: `${by}. It never spends without your yes; an amount keeps the answer under it.`,
      cost: estimate || undefined,
      who: asker ? { name: asker, logo: app } : undefined,
      from: app,
      quote: { who: 'Most for this answer', text: words },
      answers: [
        { value: 'yes', label: 'Spend it', kind: 'go' as const },
        { value: 'most', label: 'Up to an amount', kind: 'edit' as const },
        { value: 'no', label: 'Not now', kind: 'quiet' as const },
      ],
      saidNo: 'You said no. Nothing was spent.',
    }),
  )
  if (closedAnswer(answer)) throw new TessaryError('Stopped before you answered.', { status: 499 })
  if (answer.value === 'yes') return undefined
  if (answer.value !== 'most') {
    throw blocked('You said no to spending on this answer.', 'Ask again when you want it answered.')
  }
  const most = dollarsIn(answer.edited ?? words)
  if (most !== undefined) return most
  throw blocked(
    'That amount isn’t a number of dollars.',
    'Ask again, and give an amount like $0.05.',
  )
}

function amountWords(estimate?: number) {
  if (estimate === undefined) return 'an amount that can’t be told before it runs'
  if (estimate === 0) return 'nothing: it runs free'
  return `${usd(estimate, { about: true })} for this answer`
}

/** The whole text must be the amount: "5 cents" isn’t five dollars. */
function dollarsIn(text: string) {
  const amount = /^(?:less than )?\$?\s*(\d+|[1-9]\d{0,2}(?:,\d{3})+)?(\.\d+)?$/.exec(text.trim())
  const [, whole = '', part = ''] = amount ?? []
  return whole || part ? Number(whole.replaceAll(',', '') + part) : undefined
}
