import type { VideoMode } from '../../types/grid.ts'

/*
 * The ways that many video models share. What a model adds or lacks is written over them:
 * `{ ...FIRST_FRAME, prompt: 'required' }`.
 */

export const WORDS_ONLY: VideoMode = {
  id: 'text',
  label: 'words only',
  inputs: {},
  prompt: 'required',
}
export const FIRST_FRAME: VideoMode = {
  id: 'first',
  label: 'a first frame',
  inputs: { first: [1, 1] },
  aspects: 'input',
}
export const FIRST_AND_LAST: VideoMode = {
  id: 'first-last',
  label: 'a first and a last frame',
  inputs: { first: [1, 1], last: [1, 1] },
  aspects: 'input',
}
/** The clip keeps its length and its shape. */
export const EDIT_CLIP: VideoMode = {
  id: 'edit',
  label: 'a clip to edit',
  tasks: ['vedit'],
  inputs: { source: [1, 1] },
  prompt: 'required',
  aspects: 'input',
  seconds: 'source',
}

/** Of a model that also changes clips: the ways that begin anew. */
export function fromScratch(modes: VideoMode[]): VideoMode[] {
  return modes.map((mode) => ({ ...mode, tasks: ['anim', 'ref'] }))
}

/** As Runware takes them: pixels where the shape is picked, else a resolution. */
export function sized(modes: VideoMode[]): VideoMode[] {
  return modes.map((mode) => ({ size: mode.aspects === 'input' ? 'preset' : 'dims', ...mode }))
}
