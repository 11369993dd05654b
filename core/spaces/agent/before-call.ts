import { type HookCtx, type ToolCall, textArg } from '#packages/agent'
import { guardRecord } from '#packages/programs'
import type { AutomationAgentState } from './state.ts'

/** The functions that read what spaces follow. */
export const SOURCE_READS = [
  ...['slack.read', 'slack.search', 'slack.thread', 'github.read', 'gmail.read', 'gmail.search'],
  ...['calendar.events', 'sheets.read', 'figma.file', 'telegram.read'],
  ...['huggingface.model', 'huggingface.dataset'],
]

const NEVER = ['spaces.automation', 'spaces.delete']

const guard = guardRecord<AutomationAgentState>('automation.json', ({ folder = '' }) => folder)

/** Why the agent may not make a call, in words; undefined when it may. */
export function beforeCall(call: ToolCall, context: HookCtx<AutomationAgentState>) {
  if (call.name !== 'call') return guard(call, context)
  const name = textArg(call.args, 'name').trim()
  const { reads, actions } = context.state
  if (NEVER.includes(name)) return `Not run: the automation agent doesn't call ${name}.`
  if (SOURCE_READS.includes(name) && !reads.includes(name)) {
    return `Not run: none of this space's sources reads through ${name}, so it isn't called now. A program may still call it.`
  }
  if (actions.includes(name)) {
    return `Not run: the automation agent doesn't call ${name} itself; it sends or changes something. Write it in program.js as call('${name}', …): try holds it back, and a run of the approved program that is on calls it.`
  }
  return undefined
}
