/** US dollars as records keep them. */
export function toMillionth(dollars: number): number {
  return Math.round(dollars * 1e6) / 1e6
}
