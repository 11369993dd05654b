import { INBOX_OUTS } from '../../graph.ts'
import type { CompileProblem, Node } from '../context.ts'
import { GONE } from '../primitives.ts'
import { placeOf } from '../report.ts'
import { calleeName } from '../syntax.ts'
import { callsOf } from '../tree.ts'

const RULE_OUTS = new Set<string>(INBOX_OUTS)
const AUTOMATION_OUTS = new Set(['keep', 'notify', 'foryou'])

/**
 * Calls of words that this program doesn’t have: the first out that only the other kind of program
 * has, else the first call of each word that is gone from the language.
 */
export function otherWords(tree: Node, owner: string): CompileProblem[] {
  const rule = owner === 'inbox'
  const outs = rule ? AUTOMATION_OUTS : RULE_OUTS
  const gone = new Map<string, CompileProblem>()
  for (const call of callsOf(tree, outs.union(new Set(GONE.keys())))) {
    const word = calleeName(call) ?? ''
    const at = placeOf(call)
    if (outs.has(word)) return [{ at, message: othersOut(rule) }]
    if (!gone.has(word)) gone.set(word, { at, message: GONE.get(word) ?? '' })
  }
  return [...gone.values()]
}

function othersOut(rule: boolean): string {
  return rule
    ? "keep, notify and foryou are an automation's outs; a rule shapes, suggests or acts"
    : "label, into, field, hide, needsYou, suggest, react and reply are Inbox's outs; an automation keeps or notifies"
}
