import { count } from '#packages/contracts'

/** "used 3 times on 2 screens" */
export function usedWords(uses: number, screens?: number): string {
  if (uses === 0) return 'not used'
  const where = screens === undefined ? '' : ` on ${count(screens, 'screen')}`
  return `used ${count(uses, 'time')}${where}`
}
