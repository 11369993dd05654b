import { notBuilt } from '../state/not-built.ts'
import type { MadeBy, Making } from '../types/conversion.ts'
import type { PictureTo } from '../ways/formats.ts'

export interface PictureOptions {
  to: PictureTo
  /** Pixels that the long side may have. */
  size?: number
}

/** A picture as another kind, by the program that `pictureWay` names. */
export async function makePicture(making: Making, options: PictureOptions): Promise<MadeBy> {
  return notBuilt('makePicture', making, options)
}
