import { count } from '#packages/contracts'
import type { GridTask } from '../types/grid.ts'
import type { RunParams } from '../types/prices.ts'
import { kTokens } from './estimates/price-words.ts'

/** What a run used, in words: "5s · 720p · sound". */
export function usageText(
  { id, output }: GridTask,
  { seconds = 0, resolution, scale = 2, audio }: RunParams,
  outputs: number,
  tokens = 0,
): string {
  switch (output) {
    case 'image':
      return count(outputs, 'image')
    case 'video': {
      const length = `${Math.round(10 * seconds) / 10}s`
      if (id === 'vup') return `${length} · ${scale}× upscale`
      if (id === 'vedit') return `${length} · edit`
      return [length, resolution, audio ? 'sound' : 'silent'].filter(Boolean).join(' · ')
    }
    case 'audio':
      if (id === 'sfx') return count(outputs, 'sound')
      if (id === 'song') return count(outputs, 'song')
      return count(outputs, id === 'read' ? 'reading' : 'clip')
    case 'text':
      return tokens > 0 ? `${kTokens(tokens)} tokens` : count(outputs, 'answer')
  }
}
