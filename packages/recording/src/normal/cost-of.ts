import { notBuilt } from '../not-built.ts'

/** The dollars that a service’s answer tells; undefined when it tells none. */
export function costOf(who: string, answer: string): number | undefined {
  return notBuilt('costOf', who, answer)
}
