import type { InboxOut, NodeOf } from '../graph.ts'
import { notHereYet } from '../not-here-yet.ts'
import type { OutAsk, Outlets, RunWorld, StepEnd, ValueScope } from './types.ts'

/** Reads and checks the values of an Inbox rule’s out; throws with the words that fail it. */
export function outAskOf(_node: NodeOf<InboxOut>, _scope: ValueScope, _world: RunWorld): OutAsk {
  return notHereYet('outAskOf')
}

export async function runOut(_ask: OutAsk, _outlets: Outlets | undefined): Promise<StepEnd> {
  return notHereYet('runOut')
}
