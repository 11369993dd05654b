import type { PrepSpec } from '../../types/model.ts'

/** Photos that a video begins or ends on. */
export const FRAME_PHOTOS: PrepSpec['image'] = {
  maxEdge: 1920,
  minEdge: 300,
  aspectRange: [0.4, 2.5],
}
export const EDITED_PHOTOS: PrepSpec['image'] = { maxEdge: 2048 }
/** Photos that a model only looks at. */
export const SEEN_PHOTOS: PrepSpec['image'] = { maxEdge: 1024 }
/** Speech to listen to. */
export const SPEECH: PrepSpec['audio'] = { kbps: 64, rate: 16_000, chunkSeconds: 600 }
export const SEEDANCE_CLIPS: PrepSpec['video'] = { maxHeight: 720, audio: 'keep', fps: [24, 60] }
