import { notHereYet } from '../not-here-yet.ts'
import type { AutomationThread } from '../types.ts'

export function threadOf(_space: string, _name: string): AutomationThread {
  return notHereYet('threadOf')
}

/** The session alone while it has made no automation. */
export function setUpThread(_space: string, _session: string): AutomationThread {
  return notHereYet('setUpThread')
}
