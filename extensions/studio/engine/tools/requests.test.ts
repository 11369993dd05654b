import assert from 'node:assert/strict'
import { test } from 'node:test'
import { TessaryError } from '#packages/contracts'
import type { LibraryItem } from '../types/item.ts'
import type { ToolId } from '../types/tool.ts'
import { adjustFilter, cleanAdjust } from './adjust.ts'
import { compressPlan } from './compress.ts'
import { editRequest } from './edit-request.ts'
import { toolRequest } from './tool-request.ts'

const VIDEO: LibraryItem = {
  id: 'it-1',
  kind: 'video',
  path: 'a.mp4',
  at: 1,
  probed: true,
  seconds: 10,
  width: 1920,
  height: 1080,
  fps: 30,
  bytes: 30_000_000,
}
const PHOTO: LibraryItem = {
  id: 'it-2',
  kind: 'image',
  path: 'a.jpg',
  at: 1,
  probed: true,
  width: 4000,
  height: 3000,
}

/** What comes of a request: what was filled in, or how it was refused. */
async function answerTo(ask: () => unknown): Promise<unknown> {
  try {
    return await ask()
  } catch (error) {
    if (!(error instanceof TessaryError)) throw error
    return `${error.status} ${error.message}`
  }
}

test('a tool’s request is checked and filled in', async () => {
  const cases: [ToolId, object, unknown, LibraryItem?][] = [
    ['still', { t: 12, mode: 'replace' }, { tool: 'still', mode: 'new', t: 10 }],
    [
      'stabilize',
      { level: 'wild' },
      { tool: 'stabilize', mode: 'new', level: 'medium', zoom: true },
    ],
    ['speed', { speed: 3 }, '400 The speed is 0.25, 0.5, 2 or 4.'],
    [
      'loop',
      { loop: 'seamless' },
      '400 A seamless loop needs at least 1 second of video.',
      { ...VIDEO, seconds: 0.9 },
    ],
    ['rotate', { rotate: 45 }, '400 Nothing to change.'],
    [
      'crop',
      { crop: { x: 0.5, y: -1, w: 0.8, h: 0.5 } },
      { tool: 'crop', mode: 'new', crop: { x: 0.5, y: 0, w: 0.5, h: 0.5 } },
    ],
    ['crop', { crop: { x: 0.99, y: 0, w: 1, h: 1 } }, '400 That area is too small.'],
    ['resize', { size: 1080 }, '400 It is already 1080 pixels; resizing only makes it smaller.'],
    ['resize', { size: 2048.4 }, { tool: 'resize', mode: 'new', size: 2048 }, PHOTO],
    ['compress', { targetMB: 0 }, { tool: 'compress', mode: 'new' }],
    ['compress', { targetMB: 11 }, '400 Pick one of 10, 25, 50, 100 MB.'],
    ['compress', { targetMB: 50 }, '400 It is already under 50 MB.'],
    [
      'compress',
      { targetMB: 10 },
      '400 It is too long to fit in 10 MB: trim it first.',
      { ...VIDEO, seconds: 600 },
    ],
    [
      'gif',
      { mode: 'replace' },
      { tool: 'gif', mode: 'new', gif: { start: 0, length: 2, width: 480, fps: 15 } },
      { ...VIDEO, seconds: 2 },
    ],
    ['slowmo', { slow: 1 }, '400 It is already 60 fps.', { ...VIDEO, fps: 59.94 }],
    ['mute', {}, '400 This only works on videos that have been read in.', PHOTO],
    ['mute', {}, '400 Restore it from the Trash first.', { ...VIDEO, state: 'trash' }],
    ['sing' as ToolId, {}, '400 There is no tool called that.'],
  ]
  for (const [tool, options, answer, item = VIDEO] of cases) {
    const request = () => toolRequest(item, { tool, mode: 'new', ...options })
    assert.deepEqual(await answerTo(request), answer, `${tool} ${JSON.stringify(options)}`)
  }
})

test('an edit keeps the parts in order, within the video', async () => {
  const segments = [
    { start: 5, end: 12 },
    { start: -2, end: 3 },
    { start: 4, end: 4.04 },
    { start: '1', end: 2 },
  ]
  const { segments: parts, adjust } = editRequest(VIDEO, { segments, adjust: { auto: true } })
  assert.deepEqual(
    { parts, adjust },
    {
      parts: [
        { start: 0, end: 3 },
        { start: 5, end: 10 },
      ],
      adjust: undefined,
    },
  )
  // A job asks once more, with what came of it the first time.
  const frame = { ...VIDEO, seconds: 0.04 }
  const muted = editRequest(frame, { mute: true })
  assert.deepEqual(editRequest(frame, muted), muted)

  const refused: [object, string, LibraryItem?][] = [
    [{ segments: [{ start: 0.04, end: 9.96 }] }, '400 Nothing to change.'],
    [{ segments: [] }, '400 Nothing is left to keep.'],
    [{ mute: true }, '409 Restore it from the Trash first.', { ...VIDEO, state: 'trash' }],
    [{ mute: true }, '400 Only videos that have been read in can be edited.', PHOTO],
  ]
  for (const [change, answer, item = VIDEO] of refused) {
    assert.equal(await answerTo(() => editRequest(item, change)), answer)
  }
})

for (const [sliders, filter] of [
  [
    { brightness: 0.2, warmth: '0.4' },
    'eq=brightness=0.050:contrast=1.000:saturation=1.000:gamma=1.000,colorbalance=rm=0.060:bm=-0.060:gm=0.000',
  ],
  [
    { exposure: -1, shadows: -1, highlights: 1 },
    'eq=brightness=-0.150:contrast=1.000:saturation=1.000:gamma=0.200',
  ],
  [{ contrast: 3 }, 'eq=brightness=0.000:contrast=1.500:saturation=1.000:gamma=1.000'],
  // Halves of a hundredth go up: to 0.29 and to -0.12.
  [{ vibrance: 0.285, sharpness: -0.5 }, 'vibrance=intensity=0.174'],
  [{ vibrance: -0.125 }, 'vibrance=intensity=-0.072'],
  [{ auto: true, tint: 'green' }, 'null'],
] as const) {
  test(`sliders ${JSON.stringify(sliders)}`, () => {
    assert.equal(adjustFilter(cleanAdjust(sliders)), filter)
  })
}

test('a video that is made small enough is still worth looking at', () => {
  assert.deepEqual(compressPlan(60, 1280, 720, 10), { rate: 1157, side: 720 })
  assert.equal(compressPlan(600, 1280, 720, 10), undefined)
})
