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
  await pictures().write(input, out, change, signal)
}
