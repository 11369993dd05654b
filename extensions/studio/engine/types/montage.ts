export type MontageShape = '9:16' | '16:9' | '1:1' | '4:5'

/** Cropped to fill the frame, whole on black, or whole on a blurred copy of itself. */
export type MontageFit = 'fill' | 'fit' | 'blur'

export interface MontageClip {
  /** Its own within the montage: one item may stand there several times. */
  key: string
  item: string
  /** Seconds; a photo’s is 0. */
  in: number
  out: number
}

export interface Montage {
  id: string
  name: string
  shape: MontageShape
  fit: MontageFit
  clips: MontageClip[]
  /** The video of its latest render. */
  output?: string
  rendered?: number
  at: number
  updated: number
}

/** A montage as it was when its render was asked for. */
export interface MontageSnapshot extends Pick<Montage, 'name' | 'shape' | 'fit' | 'clips'> {
  montage: string
}
