import type { PendingSignIn, PendingSignIns } from '../types.ts'

/** The sign-ins under way in one engine; they are never stored. */
export function pendingSignIns(): PendingSignIns {
  const signIns = new Map<string, PendingSignIn>()
  const keyOf = (service: string, slot: string) => `${service}:${slot}`

  const pending: PendingSignIns = {
    begin(signIn) {
      signIns.set(keyOf(signIn.id, signIn.slot), signIn)
      return signIn
    },
    at: (service, slot) => signIns.get(keyOf(service, slot)),
    of: (service) => [...signIns.values()].filter(({ id }) => !service || id === service),
    isLive: (signIn) => pending.at(signIn.id, signIn.slot) === signIn,
    end(service, slot) {
      signIns.delete(keyOf(service, slot))
    },
    stop(signIn) {
      if (pending.isLive(signIn)) pending.end(signIn.id, signIn.slot)
      signIn.stop?.()
    },
  }
  return pending
}
