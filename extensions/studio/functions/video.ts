import { makingFunction } from '../engine/making/work/making-function.ts'

export const fn = makingFunction('video', {
  says: 'Make a video: from words, a photo, start and end, keyframes, references, copy a motion, a talking photo, change a video, make it longer, upscale',
  doing: 'Making a video',
  undo: 'Stop it while it is made; a video already sent may still be charged.',
})
