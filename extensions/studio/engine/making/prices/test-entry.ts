import type { ModelEntry, VideoSpec } from '../types/model.ts'
import type { PriceView } from '../types/prices.ts'

/** A model of the tests’ own. */
export function testEntry(more: Partial<ModelEntry>): ModelEntry {
  return {
    id: 'maker/model',
    name: 'Model',
    provider: 'Maker',
    route: 'image',
    makes: 'image',
    tasks: [],
    accepts: [],
    warnings: [],
    prep: {},
    pricing: { rule: 'local' },
    ...more,
  }
}

export function testVideo(more: Partial<VideoSpec> = {}): VideoSpec {
  return {
    modes: [],
    durations: [4, 6, 8, 10, 12],
    resolutions: ['720p', '1080p'],
    aspects: ['16:9', '9:16', '1:1'],
    defaultSeconds: 8,
    defaultResolution: '720p',
    defaultAspect: '16:9',
    sound: 'choice',
    soundDefault: true,
    ...more,
  }
}

/** Prices as if they had just been read. */
export function testView(prices: Record<string, number>, more: Partial<PriceView> = {}): PriceView {
  return {
    get: (key) => prices[key] ?? null,
    source: 'live',
    problem: null,
    fetchedAt: 0,
    uptime: null,
    changes: [],
    ...more,
  }
}
