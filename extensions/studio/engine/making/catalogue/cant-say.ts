import { acceptOf } from '../models/entry-facts.ts'
import type { MakingPart } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'

const MOST_LABELS = 3

/** Why a model doesn’t do a part, in a sentence. */
export function cantSay(part: MakingPart, entry: ModelEntry): string {
  const takes = (kind: 'image' | 'video') => (acceptOf(entry, kind)?.max ?? 0) > 0
  if (entry.via === 'elevenlabs') return 'Reads words out; it doesn’t make this.'
  if (part.section && entry.video) {
    const labels = [...new Set(entry.video.modes.map(({ label }) => label))]
    if (labels.length > 0) return `Takes ${labels.slice(0, MOST_LABELS).join('; ')}.`
  }
  if (part.kind === 'image' && !takes('image')) return 'Takes words only, not photos.'
  if (part.id === 't-describe' && !takes('image') && !takes('video')) {
    return 'Can’t look at photos or clips.'
  }
  return 'Can’t do this.'
}
