export interface Square {
  /** Modules on a side. */
  size: number
  /** One SVG path of all dark modules; whoever draws it adds the quiet zone. */
  path: string
}

/**
 * A text as a QR code. It takes some milliseconds, and a good part of a start to load: keep what it
 * gives where it is shown again and again.
 */
export async function squareOf(text: string): Promise<Square> {
  const { create } = await import('qrcode')
  const { size, data } = create(text, { errorCorrectionLevel: 'M' }).modules
  let path = ''
  for (let row = 0; row < size; row++) {
    const modules = Array.from(data.subarray(row * size, (row + 1) * size), Number).join('')
    for (const { index, 0: dark } of modules.matchAll(/1+/g)) {
      path += `M${index} ${row}h${dark.length}v1h-${dark.length}z`
    }
  }
  return { size, path }
}
