import { present, problemOf } from '#packages/contracts'
import type { ConnectCore, PendingSignIn, SignInEnd, Slot } from '../types.ts'

/** What the person asked for: a way to connect one service, for a new account or for one it has. */
export interface Asked {
  service: string
  slot: Slot
  way: string
}

/**
 * From here on the service shows as waiting. What was under way at the slot writes nothing any
 * more: each step that follows a wait asks `isLive` first.
 */
export function begin(
  core: ConnectCore,
  { service, slot, way }: Asked,
  how: PendingSignIn['how'],
  more: Partial<PendingSignIn> = {},
): PendingSignIn {
  const since = core.e.store.now()
  const signIn = core.pending.begin(present({ id: service, slot, since, how, way, ...more }))
  core.changed()
  return signIn
}

/** The service said no, or the person did there: the account that was to be reconnected needs them. */
export function refuse(core: ConnectCore, signIn: PendingSignIn, said?: string) {
  if (core.pending.isLive(signIn)) core.failed(signIn.id, signIn.slot, said)
}

/** Whatever fails on the way to an account, no sign-in is left waiting for it. */
export async function orUnfinished(
  core: ConnectCore,
  signIn: PendingSignIn,
  work: () => Promise<SignInEnd['done']>,
): Promise<SignInEnd['done']> {
  try {
    return await work()
  } catch (error) {
    core.e.log(`services: ${core.def(signIn.id).name} sign-in failed`, error)
    leaveUnfinished(core, signIn, problemOf(error).line)
    return 'refused'
  }
}

/** It came to nothing, but nobody said no: accounts stay as they are. */
export function leaveUnfinished(core: ConnectCore, signIn: PendingSignIn, said: string) {
  if (!core.pending.isLive(signIn)) return
  core.pending.end(signIn.id, signIn.slot)
  core.accounts.putOwn(signIn.id, { state: 'not_connected', failed: true, said })
  core.changed()
}
