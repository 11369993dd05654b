import { blocked, type Caller, pressed } from '#packages/contracts'

/** The person pressed it themselves, here or on their phone; no agent did it for them. */
export function isOwnPress(caller: Caller): boolean {
  return caller.user === true && pressed(caller) && caller.agent === undefined
}

/** Throws 403 unless the person pressed it themselves. */
export function mustBeOwnPress(caller: Caller, line: string, fix: string): void {
  if (!isOwnPress(caller)) throw blocked(line, fix)
}
