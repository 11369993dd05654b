import { notBuilt } from '../not-built.ts'

/** At the start: asks Runware again about each make that was cut off, and ends those it never had. */
export function pickUp() {
  notBuilt('pickUp')
}
