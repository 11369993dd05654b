import { notHereYet } from '../not-here-yet.ts'

/** Runs work as the only look. What runs inside a look doesn’t wait for it. */
export function oneLook<T>(_work: () => Promise<T>): Promise<T> {
  return notHereYet('oneLook')
}

/** Sets what is awaited after each look; undefined clears it. */
export function afterEachLook(_hook: (() => Promise<void>) | undefined): void {
  notHereYet('afterEachLook')
}

/** Whether a look is going. */
export function looking(): boolean {
  return notHereYet('looking')
}
