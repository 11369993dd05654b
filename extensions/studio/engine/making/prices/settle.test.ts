import assert from 'node:assert/strict'
import { test } from 'node:test'
import { taskOf } from '../rules/grid.ts'
import type { TaskId, VideoMode } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import type { RunParams } from '../types/prices.ts'
import { defaultRun } from './default-run.ts'
import { type SettledBy, settle } from './settle.ts'
import { testEntry, testVideo } from './test-entry.ts'

const PICTURES = testEntry({
  image: {
    aspects: ['1:1', '4:5'],
    maxN: 1,
    qualities: ['low', 'high'],
    defaultQuality: 'high',
  },
})
const VIDEOS = testEntry({ route: 'video', makes: 'video', video: testVideo() })
const UPSCALER = testEntry({
  route: 'video',
  makes: 'video',
  video: testVideo({ tool: true, upscale: { min: 1, max: 4 } }),
})
const EARS = testEntry({
  route: 'stt',
  makes: 'text',
  stt: { languages: ['en', 'de'], defaultLanguage: 'en' },
})
const FRAME: VideoMode = { id: 'first', label: 'a first frame', inputs: { first: [1, 1] } }
const source = { kind: 'image', width: 800, height: 1000, duration: 0 } as const
const clip = { kind: 'video', width: 1920, height: 1080, duration: 10 } as const

const CASES: [
  why: string,
  task: TaskId,
  entry: ModelEntry,
  wish: RunParams,
  by: SettledBy,
  params: RunParams,
  changed?: string,
][] = [
  [
    'at most four pictures',
    'create',
    PICTURES,
    { count: 7, aspect: 'auto' },
    {},
    { count: 4, aspect: '1:1' },
    'Model makes at most 4 pictures at a time, not 7',
  ],
  ['at least one', 'create', PICTURES, { count: 0 }, {}, { count: 1 }],
  [
    'a wide frame to expand into',
    'expand',
    PICTURES,
    { aspect: '2:1' },
    {},
    { aspect: '16:9' },
    'Model doesn’t make 2:1: 16:9 instead',
  ],
  [
    'a shape and a size that it lacks',
    'vary',
    PICTURES,
    { aspect: '2:1', resolution: '8K' },
    {},
    { quality: 'high' },
    'Model doesn’t make 2:1 here; Model doesn’t make 8K: high instead',
  ],
  [
    'the quality by the setting of sizes',
    'vary',
    PICTURES,
    { resolution: 'low' },
    {},
    { quality: 'low' },
  ],
  ['twice as large', 'upscale', PICTURES, { scale: 2.5 }, {}, { scale: 2 }],
  ['four times as large', 'upscale', PICTURES, { scale: 3 }, {}, { scale: 4 }],
  [
    'a language that it doesn’t know',
    'transcript',
    EARS,
    { language: 'xx' },
    {},
    { language: 'en' },
    "Model doesn't know xx: en instead",
  ],
  [
    'the smaller of two lengths',
    'anim',
    VIDEOS,
    { seconds: 7 },
    {},
    { seconds: 6, resolution: '720p', aspect: '16:9', audio: true },
    'Model makes 6 s here, not 7 s',
  ],
  [
    'the lengths that a mode leaves',
    'anim',
    VIDEOS,
    { seconds: 7 },
    { mode: { ...FRAME, seconds: [4, 6, 8] } },
    { seconds: 6 },
    'Model makes 4–8 s with a first frame: 6 s',
  ],
  [
    'the length of a sound',
    'anim',
    VIDEOS,
    { seconds: 5 },
    { mode: { ...FRAME, seconds: 'audio' }, follows: 7.2 },
    { seconds: 8 },
    'Model makes it as long as your sound (8 s), not 5 s',
  ],
  [
    'a resolution and a shape that it lacks',
    'anim',
    VIDEOS,
    { resolution: '4K', aspect: '4:3' },
    {},
    { resolution: '720p', aspect: '16:9' },
    'Model makes 720p; Model makes 16:9 or 9:16 or 1:1: 16:9',
  ],
  ['the shape nearest to a photo', 'anim', VIDEOS, {}, { source }, { aspect: '1:1' }],
  [
    'no sound where the mode has none',
    'anim',
    VIDEOS,
    { audio: true },
    { mode: { ...FRAME, noSound: true } },
    { audio: false },
  ],
  [
    'a clip whose length isn’t known yet',
    'vup',
    UPSCALER,
    {},
    { source: { ...clip, duration: 0 } },
    { seconds: 5 },
  ],
  [
    'frames as large as upscalers make',
    'vup',
    UPSCALER,
    { scale: 4 },
    { source: clip },
    { seconds: 10, scale: 2.57 },
    'Model makes frames up to 13.75 MP: 2.57× instead of 4× for a 1920×1080 clip',
  ],
]

for (const [why, task, entry, wish, by, params, changed = ''] of CASES) {
  test(`settings that a model can make: ${why}`, () => {
    const settled = settle(taskOf(task), entry, wish, by)
    assert.deepEqual({ ...settled.params, ...params }, settled.params)
    assert.equal(settled.changed.join('; '), changed)
  })
}

for (const [task, entry, label] of [
  ['create', PICTURES, '1 image · high'],
  ['anim', VIDEOS, '8 s · 720p · sound'],
  ['extend', VIDEOS, '5 s clip +8 s · 720p'],
  ['vup', UPSCALER, '10 s 720p clip × 2'],
  ['caption', EARS, '1 photo'],
] as const) {
  test(`the usual run of “${task}” is called ${label}`, () => {
    assert.equal(defaultRun(entry, taskOf(task)).label, label)
  })
}
