import { dateWords } from '#packages/contracts'

/** "1 January 2027": since when something has been so. */
export function dayWords(time: number): string {
  return dateWords(time, { day: 'numeric', month: 'long', year: 'numeric' })
}
