import { notHereYet } from '../not-here-yet.ts'
import type { SpaceFlow } from '../types.ts'

export function flowsOf(_space: string): SpaceFlow[] {
  return notHereYet('flowsOf')
}

export function setFlow(_space: string, _flow: string, _on: boolean): SpaceFlow | undefined {
  return notHereYet('setFlow')
}
