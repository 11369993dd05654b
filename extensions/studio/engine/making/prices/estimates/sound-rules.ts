import { usd } from '#packages/contracts'
import { discountOf, need } from './need.ts'
import type { PricedRun, RunPrice } from './run-price.ts'

/** What sounds cost, speech that is written down, and whatever isn’t paid by the run. */
export function soundRule({ entry, facts, view }: PricedRun): RunPrice {
  const { id, pricing, provider } = entry
  const share = 1 - discountOf(view)
  switch (pricing.rule) {
    case 'flat-per-clip': {
      const price = need(view, 'desc.price')
      return {
        lines: [{ label: `1 × ${usd(price)} flat`, amount: price * share }],
        basis: [
          `flat-per-clip: desc.price ${usd(price)}, read from the model's description (OpenRouter lists it as $0 per token)`,
        ],
      }
    }
    case 'per-output-second': {
      const price = need(view, 'ep.completion')
      const { maxSeconds } = pricing
      const each = price * share
      return {
        lines: [{ label: `At most ${maxSeconds} s × ${usd(price)}/s`, amount: maxSeconds * each }],
        isMost: true,
        basis: [
          `per-output-second: ep.completion ${usd(price)} per second of sound made; capped at ${maxSeconds} s (a 5 s sound ≈ ${usd(5 * each)})`,
        ],
        note: 'Charged for the length it makes',
        variable: { per: each, max: maxSeconds, unit: 'second' },
      }
    }
    case 'local':
      return {
        lines: [{ label: 'On this Mac', amount: 0 }],
        basis: ["local: Apple's frameworks on this Mac, nothing to pay"],
      }
    case 'plan': {
      const letters = facts.prompt.trim().length
      const plan = `your ${provider} plan`
      return {
        lines: [{ label: `${letters} letters on ${plan}`, amount: 0 }],
        basis: [`plan: ${letters} letters counted against ${plan}; nothing charged per request`],
        note: `Counts ${letters} letters against ${plan}`,
      }
    }
    case 'stt-duration': {
      const hour = hourPrice(need(view, 'ep.prompt'))
      const unconfirmed = pricing.unconfirmed ? ' (per-hour unit not confirmed by a real run)' : ''
      return {
        lines: [
          {
            label: `${Math.round(facts.audioSeconds)} s of sound × ${usd(hour)}/hour`,
            amount: (facts.audioSeconds / 3600) * hour * share,
          },
        ],
        basis: [`stt-duration: seconds / 3600 × ep.prompt ${usd(hour)}${unconfirmed}`],
        note: pricing.unconfirmed ? 'Price unit not confirmed yet' : undefined,
      }
    }
    default:
      throw new Error(`${id}: ${pricing.rule} isn't an audio rule`)
  }
}

/** Some models are listed by the hour, the others by the second; no second costs a cent. */
function hourPrice(price: number): number {
  return price >= 0.01 ? price : price * 3600
}
