import { type GraphValue, type InboxOut, type NodeOf, own, type SuggestedAction } from '../graph.ts'
import { lineOf } from './place-words.ts'
import { textOf } from './text.ts'
import type {
  ActAnswer,
  OutAsk,
  Outlets,
  ReadAction,
  RunWorld,
  StepEnd,
  ValueScope,
} from './types.ts'
import { fieldsAt, valueAt } from './values.ts'

/** The most characters of what an outlet is handed. */
const MOST = { name: 60, value: 200, line: 160, emoji: 40, reply: 4000 }

/** Reads and checks the values of an Inbox rule’s out; throws with the words that fail it. */
export function outAskOf(node: NodeOf<InboxOut>, scope: ValueScope, world: RunWorld): OutAsk {
  const { handed, value = handed, would, said } = outOf(node, scope, world)
  return { kind: node.kind, ask: { node: node.id, ...handed }, value, would, said }
}

interface Out extends Pick<OutAsk, 'would' | 'said'> {
  handed: Record<string, unknown>
  /** What is handed over, when absent. */
  value?: unknown
}

function outOf(node: NodeOf<InboxOut>, scope: ValueScope, world: RunWorld): Out {
  const words = (value: GraphValue | null) => lineOf(value && valueAt(value, scope))

  switch (node.kind) {
    case 'label': {
      const name = needed(words(node.name), 'label').slice(0, MOST.name)
      return {
        handed: { name },
        value: name,
        would: `would label it ${name}`,
        said: `Labeled ${name}`,
      }
    }
    case 'into': {
      const group = needed(words(node.group), 'into').slice(0, MOST.name)
      const label = words(node.label).slice(0, MOST.name) || null
      return {
        handed: { group, label },
        would: `would put it into ${group}${label ? ` (${label})` : ''}`,
        said: `Into ${group}${label ? ` · ${label}` : ''}`,
      }
    }
    case 'field': {
      const name = needed(words(node.name), 'name the field').slice(0, MOST.name)
      const value = words(node.value).slice(0, MOST.value)
      return {
        handed: { name, value },
        would: `would note ${name} ${value}`,
        said: `${name}: ${value}`,
      }
    }
    case 'hide':
      return { handed: {}, value: true, would: 'would hide it', said: 'Hidden' }
    case 'needsYou': {
      const value = trueOrFalse(valueAt(node.value, scope))
      return {
        handed: { value },
        value,
        would: value ? 'would say it needs you' : 'would say it can wait',
        said: value ? 'Needs you' : 'Can wait',
      }
    }
    case 'suggest': {
      const action = actionAt(node.action, scope, world)
      const line = words(node.line) || lineFor(action)
      return {
        handed: { action, line: line.slice(0, MOST.line) },
        would: `would suggest: ${line}`,
        said: `Suggested: ${line}`,
      }
    }
    case 'react': {
      const emoji = needed(words(node.emoji), 'react with').slice(0, MOST.emoji)
      return {
        handed: { emoji },
        value: emoji,
        would: `would react ${emoji}`,
        said: `Reacted ${emoji}`,
      }
    }
    case 'reply': {
      const text = needed(words(node.text), 'reply').slice(0, MOST.reply)
      return {
        handed: { text, thread: words(node.thread) || null },
        would: `would reply “${text.slice(0, 80)}”`,
        said: 'Replied',
      }
    }
  }
}

export async function runOut(
  { kind, ask, said }: OutAsk,
  outlets: Outlets | undefined,
): Promise<StepEnd> {
  const outlet = outlets?.[kind] as ((handed: OutAsk['ask']) => Promise<unknown>) | undefined
  if (!outlet) throw new Error("Inbox is not here to take a rule's outs")
  const answer = await outlet(ask)
  if (kind !== 'react' && kind !== 'reply') return { ended: 'done', data: null, text: said }

  const acted = answer as ActAnswer
  if (!acted.done) return { ended: 'skipped', reason: acted.reason }
  const data = acted.data ?? null
  return { ended: 'done', data, text: textOf(data) || said }
}

function actionAt(action: SuggestedAction, scope: ValueScope, world: RunWorld): ReadAction {
  const words = (value: GraphValue | null) => lineOf(value && valueAt(value, scope))
  switch (action.kind) {
    case 'call':
      if (!own(world.functions, action.function)) {
        throw new Error(`there is no function ${action.function}`)
      }
      return { ...action, args: fieldsAt(action.args, scope) }
    case 'reply': {
      const text = needed(words(action.text), 'reply')
      return { kind: 'reply', text, thread: words(action.thread) || null }
    }
    case 'react':
      return { kind: 'react', emoji: needed(words(action.emoji), 'react with') }
  }
}

/** What a suggestion without words of its own asks. */
function lineFor(action: ReadAction): string {
  if (action.kind === 'call') return `${action.function}?`
  if (action.kind === 'reply') return `Reply “${action.text.slice(0, 60)}”?`
  return `React ${action.emoji}?`
}

function needed(words: string, what: string): string {
  if (words === '') throw new Error(`there was nothing to ${what}: the value it was given is empty`)
  return words
}

function trueOrFalse(value: unknown): boolean {
  if (typeof value === 'boolean') return value
  const actual = JSON.stringify(value)?.slice(0, 60) ?? 'nothing'
  throw new Error(`needsYou takes true or false, and it was given ${actual}`)
}
