/*
 * Compiles the outs of an Inbox rule, such as label, reply or suggest, into graph nodes. outBody
 * checks the number of arguments, then reads them by kind through two helpers: neededValue for an
 * argument that must be there and optionOf for a trailing object with one option. A suggestion
 * holds an action, which actionOf builds from a nested call with the same helpers. In all of them
 * undefined means refused, and null means an option was left out.
 */
import type { GraphValue, InboxOut, NodeBody, SuggestedAction } from '../../graph.ts'
import type { CallExpression, CompileContext, Node, WalkPosition, Written } from '../context.ts'
import { report } from '../report.ts'
import { calleeName, isCall } from '../syntax.ts'
import { entries } from '../values/entries.ts'
import { readValue } from '../values/read-value.ts'
import { callBody } from './call.ts'

type OutBody = Extract<NodeBody, { kind: InboxOut }>

const SHAPES: Record<InboxOut, string> = {
  label: "label takes the label's name: write label('Bugs')",
  into: "into takes the group's name and, if you like, one of its inner labels: write into('Errors', { label: 'Web' })",
  field: "field takes a name and a value: write field('page', (await e).page)",
  hide: 'hide takes nothing: write hide()',
  needsYou: 'needsYou takes true or false: write needsYou(true)',
  suggest:
    "suggest takes what it would do and its line: write suggest(call('github.make_issue', { … }), { line: 'Make a GitHub issue?' })",
  react: "react takes one emoji: write react('👀')",
  reply:
    // biome-ignore lint/suspicious/noTemplateCurlyInString: it shows a template as a program has it
    'reply takes the text and, if you like, the thread: write reply(`Filed as ${(await issue).number}, thanks!`)',
}
/**
 * The most arguments each out may have. Too few is noticed later, where the argument is read,
 * because some arguments are optional.
 */
const MOST: Record<InboxOut, number> = {
  label: 1,
  into: 2,
  field: 2,
  hide: 0,
  needsYou: 1,
  suggest: 2,
  react: 1,
  reply: 2,
}

/** An out of an Inbox rule. */
export function outBody(
  context: CompileContext,
  call: CallExpression,
  kind: InboxOut,
  where: WalkPosition,
): OutBody | undefined {
  const [first, second] = call.arguments
  if (call.arguments.length > MOST[kind]) return report(context, call, SHAPES[kind])
  // Both helpers are functions so that an argument is read, and its problems reported, only in the
  // cases that use it.
  const needed = () => neededValue(context, first, call, kind, where)
  const option = (name: string) => optionOf(context, second, name, kind, where)

  switch (kind) {
    case 'label': {
      const name = needed()
      return name && { kind, name }
    }
    case 'into': {
      // Building the pair reads both arguments before either is tested. A null label is fine and
      // goes into the node, so it is compared with undefined and not tested for truth.
      const [group, label] = [needed(), option('label')]
      return group && label !== undefined ? { kind, group, label } : undefined
    }
    case 'field': {
      const name = needed()
      // The value is a plain second argument rather than an option, so its absence is an error
      // here instead of null.
      if (!second || second.type === 'SpreadElement') return report(context, call, SHAPES.field)
      const value = readValue(context, second, where)
      return name && value && { kind, name, value }
    }
    case 'hide':
      return { kind }
    case 'needsYou': {
      // needsYou() with nothing in it means the same as needsYou(true).
      if (!first) return { kind, value: { kind: 'literal', value: true } }
      if (first.type === 'SpreadElement') return report(context, first, SHAPES.needsYou)
      const value = readValue(context, first, where)
      return value && { kind, value }
    }
    case 'suggest': {
      // The action and its line are both read first, so mistakes in either are reported. A
      // suggestion without a line is still built, with line set to null.
      const [action, line] = [actionOf(context, first, call, where), option('line')]
      return action && line !== undefined ? { kind, action, line } : undefined
    }
    case 'react': {
      const emoji = needed()
      return emoji && { kind, emoji }
    }
    case 'reply': {
      const [text, thread] = [needed(), option('thread')]
      return text && thread !== undefined ? { kind, text, thread } : undefined
    }
  }
}

/** What a suggestion would do: a call written in place, which makes no step of its own. */
function actionOf(
  context: CompileContext,
  given: Written | undefined,
  call: CallExpression,
  where: WalkPosition,
): SuggestedAction | undefined {
  // When nothing was given there is no node to point at, so the report falls back to the
  // surrounding suggest call.
  if (!isCall(given)) return report(context, given ?? call, SHAPES.suggest)
  const [first, second] = given.arguments
  const kind = calleeName(given)
  if (kind === 'call') {
    // The function and its args are copied out of the call's body, since the action is part of the
    // suggestion and not a node in its own right.
    const body = callBody(context, given, where)
    return body && { kind, function: body.function, args: body.args }
  }
  if (kind === 'reply') {
    // The nested reply follows the same rules as a reply that stands alone, and `kind` makes the
    // messages speak of reply rather than suggest.
    const text = neededValue(context, first, given, kind, where)
    const thread = optionOf(context, second, 'thread', kind, where)
    return text && thread !== undefined ? { kind, text, thread } : undefined
  }
  if (kind === 'react') {
    const emoji = neededValue(context, first, given, kind, where)
    return emoji && { kind, emoji }
  }
  const fix = "written in place: suggest(call('…', { … }), { line: '…' })"
  return report(
    context,
    given,
    `What a suggestion would do is a call(…), a reply(…) or a react(…), ${fix}`,
  )
}

function neededValue(
  context: CompileContext,
  written: Written | undefined,
  call: Node,
  out: InboxOut,
  where: WalkPosition,
): GraphValue | undefined {
  if (!written || written.type === 'SpreadElement') return report(context, call, SHAPES[out])
  const value = readValue(context, written, where)
  // Refuses a literal null or empty string, as in label(''). Literals such as 0 and false pass,
  // values from the run can't be judged yet, and an undefined value is passed on without another
  // report.
  if (value?.kind !== 'literal' || (value.value !== null && value.value !== '')) return value
  const fix = 'give it one from the run, not nothing'
  return report(context, written, `${out} needs a value: ${fix}`)
}

/** The out’s one option; null when it is left out. */
function optionOf(
  context: CompileContext,
  written: Written | undefined,
  name: string,
  out: InboxOut,
  where: WalkPosition,
): GraphValue | null | undefined {
  if (!written) return null
  // A spread is refused here too, because it isn't an object written in place.
  if (written.type !== 'ObjectExpression') return report(context, written, SHAPES[out])
  const options = entries(context, written)
  if (!options) return undefined
  // Counting from this point catches both unknown options and problems met while reading the
  // value.
  const before = context.problems.length
  for (const [key, { key: node }] of options) {
    if (key === name) continue
    report(context, node, `${out} has no option ${key}: its one option is ${name}`)
  }
  const optionNode = options.get(name)?.value
  const value = optionNode ? readValue(context, optionNode, where) : null
  // An unknown option refuses the out even when the known one reads well: into('Errors', { label:
  // 'Web', color: 'red' }) reports color and gives undefined. An empty object gives null.
  return context.problems.length > before ? undefined : value
}
