import { took, usd } from '#packages/contracts'
import { design } from '../store/design.ts'
import type { SvgAsk, SvgCandidate } from '../types/svg.ts'

/* How an ask and its candidates are put into words, the same under the variations and in the thread. */

const WORD = [
  ...['None', 'One', 'Two', 'Three', 'Four', 'Five', 'Six', 'Seven', 'Eight', 'Nine', 'Ten'],
  ...['Eleven', 'Twelve'],
]

/** The pill that asks for as many again. */
export const moreOf = (n: number) => `${WORD[n] ?? n} more`

export const atOnce = (n: number) => (n === 1 ? 'one' : `${n} at once`)

export const numberWord = (n: number) => WORD[n]?.toLowerCase() ?? String(n)

/** "Claude Code" of "Claude Code · Opus". */
export const shortName = (who = '') => who.split(' · ')[0] ?? ''

/** US dollars, of candidates, earlier tries and ideas. */
export function spentOf({ cands, ideas }: SvgAsk): number {
  const costs = cands.flatMap(({ usd, tries = [] }) => [usd, ...tries.map((each) => each.usd)])
  return [...costs, ideas.plan ? 0 : ideas.usd].reduce<number>((sum, cost = 0) => sum + cost, 0)
}

export function cameOf({ cands }: SvgAsk): SvgCandidate[] {
  return cands.filter(({ state }) => state === 'done')
}

/** How whoever isn’t paid by use draws. */
export function unpaidWords({ by }: Pick<SvgAsk, 'by'>): string {
  return by === 'builtin' ? 'free' : 'on your plan'
}

export type Charge = Pick<SvgCandidate, 'charged' | 'usd' | 'unsure'>

export function chargeWords({ charged, usd: cost, unsure }: Charge): string {
  if (unsure) return 'may have been charged'
  return charged && cost ? `${usd(cost)} charged` : 'not charged'
}

/** Whole seconds, up to now for what still runs. */
export function secsOf({ started, ended }: { started?: number; ended?: number }) {
  if (started === undefined) return undefined
  return Math.max(0, Math.round(((ended ?? design().e.store.now()) - started) / 1000))
}

export const askSecs = ({ at, ended }: SvgAsk) => secsOf({ started: at, ended }) ?? 0

export const askTook = (ask: SvgAsk) => took(askSecs(ask))
