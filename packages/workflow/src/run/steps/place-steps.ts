import type { GraphValue, InboxOut, NodeOf } from '../../graph.ts'
import { hold } from '../check/hold.ts'
import { outAskOf, runOut } from '../inbox-outs.ts'
import { heldForYou, heldKeep, heldNotify, runForYou, runKeep, runNotify } from '../place.ts'
import { lineOf } from '../place-words.ts'
import type { StepEnd } from '../types.ts'
import type { Step } from '../under-way.ts'
import { valueAt } from '../values.ts'

/*
 * The steps that hand something to a place outside the run. In a check run they are done all the
 * same, so that what follows them is tried too, but nothing is handed over.
 */

export async function keepStep(node: NodeOf<'keep'>, step: Step): Promise<StepEnd> {
  const { run, scope } = step
  const { id } = node
  const value = valueAt(node.value, scope)
  const title = optionalValue(node.title, step)
  if (run.way === 'real') return runKeep(id, value, title, run.options.outlets?.keep)

  const ask = heldKeep(id, value, title)
  const label = ask.title ?? lineOf(ask.text).slice(0, 60)
  const would = `would keep “${label}”`
  hold(step, { kind: 'keep', node: id, title: ask.title, text: ask.text, would })
  const data = { title: label, source: null, open: null }
  return { ended: 'done', data, text: ask.text, would }
}

export async function notifyStep(node: NodeOf<'notify'>, step: Step): Promise<StepEnd> {
  const { run, scope } = step
  const { id } = node
  const { outlets, hold: held } = run.options
  const values = {
    line: valueAt(node.line, scope),
    do: optionalValue(node.do, step),
    link: optionalValue(node.link, step),
    why: optionalValue(node.why, step),
  }
  if (run.way === 'real' && !held) return runNotify(id, values, outlets?.notify)

  const ask = heldNotify(id, values)
  const words = ask.do === null ? ask.line : `${ask.line} · ${ask.do}`
  const isChecked = run.way !== 'real'
  const would = isChecked
    ? `would put in your Notifications: ${words}`
    : `held back, ${held?.notify}: ${words}`
  hold(step, { kind: 'notify', ...ask, would })
  const text = isChecked
    ? `Would put in your Notifications: ${words}`
    : `Not sent, ${held?.notify}: ${words}`
  return { ended: 'done', data: { line: ask.line, item: null, open: null }, text, would }
}

export async function forYouStep(node: NodeOf<'foryou'>, step: Step): Promise<StepEnd> {
  const { run, scope } = step
  const { id } = node
  const item = valueAt(node.item, scope)
  const why = optionalValue(node.why, step)
  if (run.way === 'real') return runForYou(id, item, why, run.options.outlets?.foryou)

  const ask = heldForYou(id, item, why)
  const would = `would put “${ask.title}” in your For You`
  hold(step, { kind: 'foryou', node: id, title: ask.title, why: ask.why, would })
  const text = `Would put in your For You: ${ask.title}`
  return { ended: 'done', data: { item: null, open: null }, text, would }
}

/** An out of an Inbox rule. */
export async function outStep(node: NodeOf<InboxOut>, step: Step): Promise<StepEnd> {
  const { run, scope } = step
  const ask = outAskOf(node, scope, run.options.world)
  if (run.way === 'real') return runOut(ask, run.options.outlets)

  const { kind, value, would } = ask
  hold(step, { kind, node: node.id, value, would })
  const data = kind === 'reply' ? { sent: false, link: null } : null
  return { ended: 'done', data, text: would, would }
}

/** The value of an option, which the step may lack. */
function optionalValue(value: GraphValue | null, { scope }: Step): unknown {
  return value ? valueAt(value, scope) : undefined
}
