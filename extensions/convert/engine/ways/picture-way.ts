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
  if (from === to) return undefined
  if (to === 'pdf') {
    return from === 'tiff' && pages > 1 && (await magick())?.pdf ? 'magick' : undefined
  }
  if (either(ODD)) return !either(SIPS) && (await magick()) ? 'magick' : undefined
  if (either(SIPS)) return sips ? 'sips' : undefined
  return IMAGING_IN.includes(from) && IMAGING_OUT.includes(to) ? 'imaging' : undefined
}
