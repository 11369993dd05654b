import { notBuilt } from '../not-built.ts'

/** The contexts to try, in this order, from `docker context ls --format json`. */
export function contextOrder(printed: string): string[] {
  return notBuilt('contextOrder', printed)
}
