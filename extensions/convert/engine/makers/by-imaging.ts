import { messageOf, TessaryError } from '#packages/contracts'
import { type PictureFormat, pictures } from '#packages/media'

/** Dots an inch at which a drawing is drawn: three times its own size. */
const DPI = 216

const QUALITY: Partial<Record<PictureFormat, number>> = { jpeg: 88, webp: 86, avif: 60 }

/** Draws one picture by the pictures’ process. A size of 0 leaves it as large as it is. */
export async function byImaging(
  input: string,
  to: PictureFormat,
  size: number,
  out: string,
  signal?: AbortSignal,
): Promise<void> {
  const change = {
    format: to,
    quality: QUALITY[to],
    moving: to === 'gif' || to === 'webp',
    dpi: DPI,
    small: true,
    ...(size > 0 && { fit: { width: size, height: size } }),
    ...(to === 'jpeg' && { onto: '#ffffff' }),
  }
  try {
    await pictures().write(input, out, change, signal)
  } catch (error) {
    throw isUnreadable(error) ? unreadable(error) : error
  }
}

/** https://github.com/lovell/sharp/blob/main/src/common.cc */
const isUnreadable = (error: unknown) => /^Input file (contains|has) /.test(messageOf(error))

function unreadable(error: unknown) {
  return new TessaryError('Something went wrong.', {
    fix: 'The picture may be damaged, or be none. Open it to see, and save it anew.',
    detail: messageOf(error),
  })
}
