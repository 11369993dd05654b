import { INBOX_OUTS } from '../../graph.ts'
import type { CompileProblem, Node } from '../context.ts'
import { GONE } from '../primitives.ts'
import { placeOf } from '../report.ts'
import { calleeName } from '../syntax.ts'
import { callsOf } from '../tree.ts'

const RULE_OUTS = new Set<string>(INBOX_OUTS)
const AUTOMATION_OUTS = new Set(['keep', 'notify', 'foryou'])

/** The first call of an out that only the other kind of program has. */
export function otherOwnersOut(tree: Node, owner: string): CompileProblem | undefined {
  const rule = owner === 'inbox'
  const [call] = callsOf(tree, rule ? AUTOMATION_OUTS : RULE_OUTS)
  if (!call) return undefined
  return {
    at: placeOf(call),
    message: rule
      ? "keep, notify and foryou are an automation's outs; a rule shapes, suggests or acts"
      : "label, into, field, hide, needsYou, suggest, react and reply are Inbox's outs; an automation keeps or notifies",
  }
}

/** The first call of each word that the language has no longer. */
export function goneWords(tree: Node): CompileProblem[] {
  const problems = new Map<string, CompileProblem>()
  for (const call of callsOf(tree, new Set(GONE.keys()))) {
    const word = calleeName(call) ?? ''
    if (!problems.has(word)) {
      problems.set(word, { at: placeOf(call), message: GONE.get(word) ?? '' })
    }
  }
  return [...problems.values()]
}
