/* glTF keeps colours as linear fractions; people see sRGB (IEC 61966-2-1). */

/** "#rrggbb" of linear fractions. */
export function hexOf(rgb: number[]): string {
  const digits = rgb.slice(0, 3).map((part) => {
    const linear = clamped(part)
    const srgb = linear <= 0.0031308 ? 12.92 * linear : 1.055 * linear ** (1 / 2.4) - 0.055
    return Math.round(clamped(srgb) * 255)
      .toString(16)
      .padStart(2, '0')
  })
  return `#${digits.join('')}`
}

/** Linear fractions of "#rrggbb", also without its "#". */
export function linearOf(text: string): number[] {
  const digits = /^#?([0-9a-f]{6})$/i.exec(text.trim())?.[1]
  if (!digits) throw new Error(`not a colour: ${text}`)
  return [0, 2, 4].map((at) => {
    const srgb = Number.parseInt(digits.slice(at, at + 2), 16) / 255
    return rounded(srgb <= 0.04045 ? srgb / 12.92 : ((srgb + 0.055) / 1.055) ** 2.4, 4)
  })
}

/** From 0 to 1; what is no number is 0. */
export function clamped(value: number): number {
  return Number.isFinite(value) ? Math.min(1, Math.max(0, value)) : 0
}

export function rounded(value: number, decimals: number): number {
  return Math.round(value * 10 ** decimals) / 10 ** decimals
}
