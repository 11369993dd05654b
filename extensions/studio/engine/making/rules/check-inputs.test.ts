import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { MediaItem, TaskId, VideoMode } from '../types/grid.ts'
import type { Accept } from '../types/model.ts'
import type { InputRole, OutputKind } from '../types/records.ts'
import { checkInputs } from './check-inputs.ts'

const MODES: VideoMode[] = [
  { id: 'first', label: 'a first frame', tasks: ['anim'], inputs: { first: [1, 1] } },
  { id: 'refs', label: '2–3 photos', tasks: ['ref'], inputs: { refImages: [2, 3] } },
]
const ACCEPTS: Accept[] = [
  { kind: 'image', roles: ['first_frame', 'last_frame', 'reference'], min: 0, max: 3, limits: {} },
  {
    kind: 'video',
    roles: ['source', 'reference'],
    min: 0,
    max: 3,
    limits: { minSeconds: 2, maxSeconds: 10, totalSeconds: 15 },
  },
]

const photo = (role?: InputRole): MediaItem => ({ kind: 'image', ...(role && { role }) })
const clip = (seconds?: number, role: InputRole = 'reference'): MediaItem => ({
  kind: 'video',
  role,
  ...(seconds !== undefined && { seconds }),
})

for (const [why, items, task, problems] of [
  ['it fits', [photo('first_frame')], 'anim', []],
  ['a kind that it doesn’t take', [{ kind: 'audio' }], 'anim', ["0 M doesn't take sounds"]],
  [
    'too short and too long',
    [clip(1), clip(12.34)],
    'ref',
    [
      '0 M needs clips of at least 2 s; this one is 1 s',
      '1 M takes clips up to 10 s; this one is 12.3 s. Trim it first.',
    ],
  ],
  [
    'too long together: the one that passes the total, and those after it',
    [clip(8), clip(8), clip(3)],
    'ref',
    [
      '1 M takes at most 3 videos, 15 s in total (these are 19 s)',
      '2 M takes at most 3 videos, 15 s in total (these are 19 s)',
    ],
  ],
  [
    'a clip that no mode takes, of unknown length',
    [clip()],
    'ref',
    ["0 M can't take these together. It takes: 2–3 photos"],
  ],
  ['a last frame alone', [photo('last_frame')], 'anim', ['0 A last frame needs a first frame too']],
  [
    'two first frames',
    [photo('first_frame'), photo('first_frame')],
    'anim',
    ['1 Only one first frame'],
  ],
  ['more would do', [], 'anim', ['M needs a first frame for this (a first frame)']],
  ['several more would do', [], 'ref', ['M needs 2 more reference photos for this (2–3 photos)']],
  [
    'one is too many',
    [photo('first_frame'), photo('reference')],
    'anim',
    ["1 M can't take these together. It takes: a first frame"],
  ],
] as const satisfies [string, MediaItem[], TaskId, string[]][]) {
  test(`attachments of a video: ${why}`, () => {
    const noticed = checkInputs({ name: 'M', accepts: ACCEPTS, makes: 'video' }, items, MODES, task)
    assert.deepEqual(noticed.map(problemText), problems)
  })
}

for (const [why, max, limits, lengths, problems] of [
  ['one is enough', 1, {}, [3, 3], ['1 M takes at most one video']],
  ['a long clip is cut', 2, { maxSeconds: 5, trimTo: 5, totalSeconds: 10 }, [60, 60], []],
] as const) {
  test(`clips to write about: ${why}`, () => {
    const accepts: Accept[] = [{ kind: 'video', roles: ['reference'], min: 0, max, limits }]
    const items = lengths.map((seconds) => clip(seconds))
    const makes: OutputKind = 'text'
    assert.deepEqual(checkInputs({ name: 'M', accepts, makes }, items).map(problemText), problems)
  })
}

function problemText({ index, message }: { index?: number; message: string }) {
  return index === undefined ? message : `${index} ${message}`
}
