import { notBuilt } from '../state/not-built.ts'
import type { KeptPicture } from './as-jpeg.ts'

export interface PictureOrder {
  /** The path to write. */
  out: string
  /** Best first. */
  urls: string[]
  /** Width by height of the video. */
  shape?: number
  /** The saved video, from which a frame is taken where the site’s picture won’t do. */
  video?: string
  seconds?: number
  /** The site’s picture, when it is being fetched already. */
  site?: Promise<KeptPicture | undefined>
}

/** Whether a picture was written. */
export async function keepPicture(order: PictureOrder): Promise<boolean> {
  return notBuilt('keepPicture', order)
}
