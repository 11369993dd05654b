import type { PayTier, Worker } from '#packages/models'
import type { ShownWorker } from '../types.ts'

/** How a worker is paid, in a summary’s brackets. */
export const TIER_WORDS: Readonly<Record<PayTier, string>> = {
  subscription: 'on your plan',
  free: 'free',
  paid: 'paid',
}

/** "Claude Code (Opus 5.5)", "GPT-6.1 Luna on OpenRouter". */
export function shownName({ name, detail }: ShownWorker, { kind }: Pick<Worker, 'kind'>) {
  if (!detail) return name
  return kind === 'helper' ? `${name} (${detail})` : `${name} on ${detail}`
}

/** Ready to stand within a sentence. */
export function withoutStop(line: string) {
  return line.replace(/\.$/, '')
}
