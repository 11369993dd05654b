import { cleanMarkup } from '#packages/markup'
import { stillVideos } from './still-videos.ts'

/** What a design’s code drew, and its folder when the videos are to stand still. */
export interface Drawn {
  markup: string
  dir?: string
}

/** Without anything that could run. */
export function cleanDrawn({ markup, dir }: Drawn): string {
  return cleanMarkup(dir === undefined ? markup : stillVideos(markup, dir))
}
