import { notBuilt } from '../../not-built.ts'

/** "Each day at 09:00"; a text that is no clock stays as it is. */
export function clockWords(every: string): string {
  return notBuilt('a clock in words', every)
}
