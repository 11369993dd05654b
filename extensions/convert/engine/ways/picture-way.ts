import { magick } from '../makers/magick.ts'
import { IMAGING_IN, IMAGING_OUT, ODD, SIPS } from './formats.ts'
import { hasSips } from './mac-programs.ts'

/** The program that makes one kind of picture from another; undefined where none does. */
export async function pictureWay(
  from: string,
  to: string,
  pages = 1,
  sips = hasSips(),
): Promise<'imaging' | 'sips' | 'magick' | undefined> {
  const either = (formats: string[]) => formats.includes(from) || formats.includes(to)
  if (needsMagick(from, to, pages)) {
    const program = await magick()
    return program && (program.pdf || to !== 'pdf') ? 'magick' : undefined
  }
  if (from === to || to === 'pdf' || either(ODD)) return undefined
  if (either(SIPS)) return sips ? 'sips' : undefined
  return IMAGING_IN.includes(from) && IMAGING_OUT.includes(to) ? 'imaging' : undefined
}

/** Whether ImageMagick makes one from the other, and nothing else does. */
export function needsMagick(from: string, to: string, pages = 1): boolean {
  if (to === 'pdf') return from === 'tiff' && pages > 1
  if (from === to || SIPS.includes(to)) return false
  return ODD.includes(from) || (ODD.includes(to) && IMAGING_IN.includes(from))
}
