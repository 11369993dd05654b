import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { VideoMode } from '../types/grid.ts'
import { modeSettings } from './modes.ts'

const VIDEO = {
  durations: [4, 6, 8],
  resolutions: ['720p', '1080p'],
  aspects: ['16:9', '9:16', '1:1'],
  sound: true,
}
const MODE: VideoMode = {
  id: 'm',
  label: 'm',
  inputs: {},
  seconds: [4, 8],
  secondsByRes: { '1080p': [8] },
  aspectsByRes: { '1080p': ['16:9'] },
  noSound: true,
}

for (const [why, mode, resolution, left] of [
  ['without a mode all is left', undefined, '720p', VIDEO],
  ['at a resolution', MODE, '1080p', { durations: [8], aspects: ['16:9'], sound: false }],
  ['a resolution that it lacks narrows nothing', MODE, '4K', { durations: [4, 8], sound: false }],
  [
    'the input decides',
    { ...MODE, seconds: 'audio', aspects: 'input' },
    '1080p',
    { durations: 'audio', aspects: 'input', sound: false },
  ],
] as const) {
  test(`settings that a mode leaves: ${why}`, () => {
    const { durations: seconds, ...rest } = { ...VIDEO, ...left }
    assert.deepEqual(modeSettings(VIDEO, mode, resolution), { seconds, ...rest })
  })
}
