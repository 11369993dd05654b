import { makingFunction } from '../engine/making/work/making-function.ts'

export const fn = makingFunction('sound', {
  says: 'Make sound: a music clip, a whole song, a sound effect, or words read out',
  doing: 'Making sound',
})
