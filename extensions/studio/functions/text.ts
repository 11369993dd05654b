import { makingFunction } from '../engine/making/work/making-function.ts'

export const fn = makingFunction('text', {
  says: 'Words about media: a caption and tags, describe a video, a transcript, or ask about what you attach. by?: who does it; default: Studio’s pick for each part (paid, priced before it runs). Only Studio’s own models that read media do this; take names from models.find with kind text, never guess them',
  doing: 'Writing',
})
