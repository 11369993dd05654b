import { notHereYet } from '../not-here-yet.ts'

/** The Google program’s accounts from its checked list, as JSON; empty when it is none. */
export function checkedOf(_text: string): { email: string; valid?: boolean; error?: string }[] {
  return notHereYet('checkedOf')
}

/** Whether a program’s words say that it couldn’t reach its service. */
export function unreachable(_text: string): boolean {
  return notHereYet('unreachable')
}
