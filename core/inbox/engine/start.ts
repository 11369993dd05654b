import { notHereYet } from './not-here-yet.ts'

export function start(): Promise<void> {
  return notHereYet('start')
}
