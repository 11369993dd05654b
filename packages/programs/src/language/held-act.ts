import { present } from '#packages/contracts'
import type { HeldBack } from '#packages/workflow'
import type { HeldAct } from '../types.ts'

/** An act that was held back, without the texts and places that only the run needs. */
export function heldAct(act: HeldBack): HeldAct {
  const { kind, would } = act
  switch (act.kind) {
    case 'model':
      return { kind, would, model: act.model, reads: act.reads }
    case 'read':
    case 'call':
      return { kind, would, function: act.function, args: act.args }
    case 'keep':
    case 'foryou':
      return present({ kind, would, title: act.title ?? undefined })
    case 'notify':
      return { kind, would, line: act.line }
    case 'remember':
      return { kind, would, title: act.key, value: act.value }
    case 'files':
      return { kind: 'write', would }
    case 'script':
      return { kind, would }
    default:
      return { kind, would, value: act.value }
  }
}
