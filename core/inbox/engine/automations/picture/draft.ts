import type { PictureDraft } from '#packages/programs'

/** A step before it has its place. */
export interface Draft extends PictureDraft {
  /** The events that it runs on, where a program starts on several. */
  on: string[]
}
