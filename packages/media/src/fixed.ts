/**
 * A number with so many decimals, as ffmpeg’s arguments have them: halves go away from zero as they
 * are written (1.005 is 1.01), and a zero has no sign.
 */
export function fixed(value: number, decimals: number): string {
  const size = Math.abs(value)
  const text = String(size)
  const shifted = text.includes('e') ? size * 10 ** decimals : Number(`${text}e${decimals}`)
  const rounded = (Math.round(shifted) / 10 ** decimals).toFixed(decimals)
  return value < 0 && Number(rounded) !== 0 ? `-${rounded}` : rounded
}
