import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { MediaItem, TaskId, VideoMode } from '../types/grid.ts'
import type { Accept } from '../types/model.ts'
import type { InputRole } from '../types/records.ts'
import { assignRoles } from './roles.ts'

const LIMITS = { min: 0, max: 9, limits: {} }
const ACCEPTS: Accept[] = [
  { kind: 'image', roles: ['first_frame', 'last_frame', 'reference'], ...LIMITS },
  { kind: 'video', roles: ['source', 'reference'], ...LIMITS },
  { kind: 'audio', roles: ['reference'], ...LIMITS },
]
const FRAMES: VideoMode = {
  id: 'frames',
  label: 'frames and photos',
  inputs: { first: [1, 1], last: [0, 1], refImages: [0, 4] },
}
const REFS: VideoMode = { id: 'refs', label: 'photos', inputs: { refImages: [1, 9] } }

const photo: MediaItem = { kind: 'image' }
const clip: MediaItem = { kind: 'video' }

for (const [why, task, items, modes, roles] of [
  ['two photos are the first and the last frame', 'anim', [photo, photo], [], 'first last'],
  ['a third makes them references', 'anim', [photo, photo, photo], [], 'ref ref ref'],
  ['a photo beside a clip is a reference', 'anim', [photo, clip], [], 'ref ref'],
  ['the first clip is worked on', 'extend', [clip, clip], [], 'source ref'],
  [
    'a role that was given stays',
    'anim',
    [photo, { ...photo, role: 'first_frame' }],
    [],
    'last first',
  ],
  ['frames where no mode takes references', 'ref', [photo, photo], [FRAMES], 'first last'],
  ['references where no mode takes frames', 'anim', [photo], [REFS], 'ref'],
  ['nothing fits: as usual', 'anim', [photo, clip], [FRAMES], 'ref ref'],
  ['nothing to arrange', 'anim', [clip], [FRAMES], 'ref'],
] as const satisfies [string, TaskId, MediaItem[], VideoMode[], string][]) {
  test(`roles: ${why}`, () => {
    const short = assignRoles(ACCEPTS, task, items, modes).map((role) => SHORT[role ?? 'source'])
    assert.equal(short.join(' '), roles)
  })
}

const SHORT: Record<InputRole, string> = {
  first_frame: 'first',
  last_frame: 'last',
  reference: 'ref',
  source: 'source',
}
