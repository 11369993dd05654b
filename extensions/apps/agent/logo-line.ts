import { notBuilt } from '../engine/not-built.ts'

/** How a declared logo will look as a mark, and what to mend. */
export function logoLine(logo: unknown): string {
  return notBuilt('logoLine', logo)
}
