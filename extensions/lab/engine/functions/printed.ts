import { took } from '#packages/contracts'

/** Lines of an output that a card answers by themselves. */
export const PRINTED = 20

/** The end of what a line or a file printed. */
export function lastPrinted(output = ''): string {
  return output.split('\n').slice(-PRINTED).join('\n')
}

/** Milliseconds in words; empty while they aren’t known. */
export function msWords(ms: number | null | undefined): string {
  return typeof ms === 'number' ? took(ms / 1000) : ''
}

/** Empty for a code that isn’t known. */
export function codeWords(code: number | null): string {
  return code === null ? '' : `exit ${code}`
}
