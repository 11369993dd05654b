import { type Caller, pressed } from '#packages/contracts'

/** The person’s own press, not an agent’s call on their behalf. */
export function byPerson(caller: Caller): boolean {
  return Boolean(caller.user) && pressed(caller) && !caller.agent
}
