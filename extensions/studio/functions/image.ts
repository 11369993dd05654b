import { makingFunction } from '../engine/making/work/making-function.ts'

export const fn = makingFunction('image', {
  says: 'Make pictures: from words, variations of a photo, in a photo’s style, change a photo with words, upscale it, cut out its background, widen it',
  doing: 'Making pictures',
  undo: 'Stop it while it is made; a picture already sent may still be charged.',
})
