import type { PictureChange, PictureFacts } from '../types.ts'

/** What the pictures’ process is asked. Paths lie where it may read, and write. */
export type PictureWork =
  | { do: 'facts'; source: string }
  | { do: 'write'; source: string; out: string; change: PictureChange }
  | { do: 'grey'; source: string; width: number; height: number }

export interface PictureAnswers {
  facts: PictureFacts
  write: { width: number; height: number }
  /** The levels in base64. */
  grey: string
}

export type ToPictures = PictureWork & { id: number }

/** Its process first, then an answer to each request, in any order. */
export type FromPictures =
  | { pid: number }
  | { id: number; answer: PictureAnswers[PictureWork['do']] }
  | { id: number; error: string }

/** A picture unpacked: three bytes a pixel, row by row. */
export interface Pixels {
  width: number
  height: number
  rgb: Uint8Array<ArrayBuffer>
}
