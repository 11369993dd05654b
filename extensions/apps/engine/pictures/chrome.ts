import { notBuilt } from '../not-built.ts'

/** Closes the Chrome that takes the pictures; the next one starts it again. */
export function closeChrome(): void {
  notBuilt('closeChrome')
}

/** Clears away what the Chromes of engines that ended left behind. */
export async function sweepChrome(): Promise<void> {
  notBuilt('sweepChrome')
}
