import { usd } from '#packages/contracts'
import { mockMode } from '#packages/models'
import { studio } from '../../state/studio.ts'
import { UPLOADS_MISSING, uploadsReady } from '../media/uploads.ts'
import { aiKey, elevenKey, runwareKey } from '../models/keys.ts'
import { payeeOf } from '../records/payee-of.ts'
import type { PreparedRequest } from '../types/ask.ts'
import type { RunEstimate } from '../types/prices.ts'

interface Refusal {
  line: string
  fix?: string
}

/** Why a request can’t be paid for or sent; undefined when it can. */
export function refusalOf(
  { model, upload, notRunware }: PreparedRequest,
  { cost, unknown }: Pick<RunEstimate, 'cost' | 'unknown'>,
  balance: number | undefined,
): Refusal | undefined {
  const { name, via = 'openrouter' } = model
  const overMonth = () => studio().e.models.who.refusal(cost ?? 0, undefined, payeeOf(via))
  if (mockMode()) return overMonth()
  if (via === 'elevenlabs') {
    return elevenKey()
      ? undefined
      : { line: 'ElevenLabs isn’t connected: add its key in Settings › Accounts.' }
  }
  if (via === 'runware' && !runwareKey()) {
    return { line: `${name} runs on Runware: add a Runware key in Settings › Accounts.` }
  }
  if (via === 'openrouter' && !aiKey()) {
    return { line: 'OpenRouter isn’t connected: connect it in Settings › Accounts.' }
  }
  if (cost !== null && balance !== undefined && cost > balance) {
    const shortfall = `${usd(balance)} left, and this is ${usd(cost)}.`
    if (via === 'runware') return { line: `Not enough Runware credit: ${shortfall}` }
    return {
      line: [`Not enough OpenRouter credit: ${shortfall}`, notRunware].filter(Boolean).join(' '),
    }
  }
  if (upload && !uploadsReady()) return { line: UPLOADS_MISSING }
  if (cost === null || unknown) {
    const why = unknown ?? 'it isn’t listed'
    return {
      line: `${name}’s price can’t be worked out right now (${why}), so it isn’t sent.`,
      fix: 'Name another model in by, or ask again later.',
    }
  }
  return overMonth()
}
