import { notBuilt } from '../state/not-built.ts'

export interface Magick {
  program: string
  /** Its policy lets it write PDFs. */
  pdf: boolean
}

/** ImageMagick as it is on this computer, looked for once. */
export async function magick(): Promise<Magick | undefined> {
  return notBuilt('magick')
}
