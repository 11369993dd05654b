import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { AcceptLimits, ModelEntry } from '../types/model.ts'
import { clipPlan } from './clip-plan.ts'

const SMALLEST = { minPixels: 407_696 }

for (const [size, limits, picture, frame, changes] of [
  [[1920, 1080], {}, [1280, 720], [1280, 720], ['Reduced to 1280×720 (M gets clips up to 720p)']],
  [[720, 1600], {}, [720, 1600], [720, 1600], []],
  [
    [386, 768],
    SMALLEST,
    [454, 902],
    [454, 902],
    ['Enlarged to 454×902: M needs at least 407,696 pixels a frame (yours has 296,448)'],
  ],
  [
    [640, 360],
    { ...SMALLEST, minSide: 400 },
    [852, 480],
    [852, 480],
    ['Enlarged to 852×480: M needs clips at least 400 px on each side (yours is 640×360)'],
  ],
  [
    [2560, 720],
    { minRatio: 0.4, maxRatio: 2.5 },
    [2560, 720],
    [2560, 1024],
    ['Padded to 2560×1024 with a blurred fill: M takes shapes from 1:3 to 2.5:1'],
  ],
  [
    [300, 1000],
    { ...SMALLEST, minRatio: 0.4 },
    [304, 1010],
    [404, 1010],
    [
      'Enlarged to 404×1010: M needs at least 407,696 pixels a frame (yours has 300,000)',
      'Padded to 404×1010 with a blurred fill: M takes shapes from 1:3 to any',
    ],
  ],
] as const) {
  test(`a clip of ${size.join('×')} is sent as ${frame.join('×')}`, () => {
    const accepts = [{ kind: 'video', roles: [], min: 0, max: 1, limits: limits as AcceptLimits }]
    const entry = { name: 'M', prep: {}, accepts } as unknown as ModelEntry
    const plan = clipPlan(entry, size[0], size[1])
    assert.deepEqual([plan.w, plan.h], picture)
    assert.deepEqual([plan.cw, plan.ch], frame)
    assert.deepEqual(plan.changes, changes)
  })
}
