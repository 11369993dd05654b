import { present } from '#packages/contracts'
import { type Fields, fieldsOf, numberOf, recordsIn, textOf } from '../shared/fields.ts'
import { kept, short } from '../shared/texts.ts'
import type { HelperAgent, HelperAsk, HelperEvent, HelperStep } from '../types.ts'
import { commandStep, withoutShell } from './commands.ts'
import { changeWords, touchesOf } from './file-changes.ts'

/** Only the driver hears it: the turn’s end. */
export interface TurnResult {
  kind: 'result'
  ok: boolean
  stopped: boolean
  text: string
  detail?: string
}

export type ReadEvent = Exclude<HelperEvent, HelperAsk | { kind: 'done' | 'failed' }> | TurnResult

export const FAILED = 'Codex stopped with an error.'

const AGENT_STATE = new Map<unknown, HelperAgent['state']>([
  ['pendingInit', 'working'],
  ['running', 'working'],
  ['completed', 'done'],
  ['errored', 'failed'],
  ['interrupted', 'stopped'],
  ['shutdown', 'stopped'],
])

/** What an item of the main thread tells of a sub-agent. */
const ACTIVITY = new Map<unknown, HelperAgent['state']>([
  ['interacted', 'working'],
  ...AGENT_STATE,
  ['failed', 'failed'],
])

/**
 * Reads what Codex’s app server notifies into events. One reader for each process. Sub-agents work in
 * threads of their own on the same connection: of those only their words and their ends are told.
 */
export function reader(folder: string) {
  let session: string | undefined
  let turn: string | undefined
  let last = ''
  let context = ''
  let planned = false
  /** The message of the last error that the server won’t try again after. */
  let error = ''
  /** The sub-agents by their thread. */
  const agents = new Map<string, HelperAgent['state']>()
  /** Those that work beside the main thread, also once its turn is over. */
  const beside = new Set<string>()

  function isOther(thread: string | undefined): thread is string {
    return thread !== undefined && session !== undefined && thread !== session
  }

  function feed(method: string, params: unknown): ReadEvent[] {
    const fields = fieldsOf(params)
    const thread = textOf(fields.threadId)
    switch (method) {
      case 'thread/started':
        session ??= textOf(fieldsOf(fields.thread).id) || undefined
        return []
      case 'turn/started':
        if (thread !== undefined && thread !== session) return goneOn(thread)
        turn = textOf(fieldsOf(fields.turn).id) || turn
        planned = false
        return []
      case 'error':
        if (fields.willRetry !== true) error = textOf(fieldsOf(fields.error).message) || error
        return []
      case 'thread/tokenUsage/updated':
        return isOther(thread) ? [] : contextOf(fieldsOf(fields.tokenUsage))
      case 'turn/plan/updated':
        return isOther(thread) ? [] : plan(textOf(fields.turnId) || 'turn')
      case 'turn/completed':
        return isOther(thread) ? [] : [resultOf(fieldsOf(fields.turn))]
      case 'item/started':
      case 'item/completed':
        return item(fieldsOf(fields.item), method === 'item/completed', thread)
      default:
        return []
    }
  }

  function contextOf({ last, modelContextWindow }: Fields): ReadEvent[] {
    const tokens = numberOf(fieldsOf(last).totalTokens)
    const window = numberOf(modelContextWindow)
    if (tokens === undefined || window === undefined || window <= 0) return []
    const reading = `${tokens} of ${window}`
    if (reading === context) return []
    context = reading
    return [{ kind: 'context', tokens, window }]
  }

  /** Told once a turn, however often it changes its plan. */
  function plan(turnId: string): ReadEvent[] {
    if (planned) return []
    planned = true
    const id = `plan-${turnId}`
    return [
      { kind: 'step', id, state: 'doing', text: 'Planned the change', sort: 'plan' },
      { kind: 'step', id, state: 'done', text: '' },
    ]
  }

  function resultOf(ended: Fields): TurnResult {
    turn = undefined
    if (ended.status === 'completed')
      return { kind: 'result', ok: true, stopped: false, text: last }
    if (ended.status === 'interrupted') {
      return { kind: 'result', ok: false, stopped: true, text: last }
    }
    const why = textOf(fieldsOf(ended.error).message) || error || FAILED
    return { kind: 'result', ok: false, stopped: false, text: FAILED, detail: short(why, 400) }
  }

  function item(fields: Fields, done: boolean, thread: string | undefined): ReadEvent[] {
    if (fields.type === 'collabAgentToolCall') return collab(fields)
    if (fields.type === 'subAgentActivity') return activity(fields)
    if (fields.type === 'agentMessage')
      return done ? message(textOf(fields.text) ?? '', thread) : []
    if (isOther(thread)) return []
    // Its thread has them, whatever becomes of the request.
    if (fields.type === 'userMessage') {
      const texts = recordsIn(fields.content).flatMap(({ text }) => textOf(text) ?? [])
      return done ? [{ kind: 'heard', text: texts.join('\n') }] : []
    }
    const words = itemStep(folder, fields, done)
    return words ? [present({ kind: 'step', id: textOf(fields.id) ?? '', ...words })] : []
  }

  function message(text: string, thread: string | undefined): ReadEvent[] {
    if (!text.trim()) return []
    if (isOther(thread)) {
      return agents.has(thread) ? [{ kind: 'agent', id: thread, state: 'working', said: text }] : []
    }
    last = text
    return [{ kind: 'text', text }]
  }

  /** A tool use by which agents start others and hear of them. */
  function collab(fields: Fields): ReadEvent[] {
    const events: HelperAgent[] = []
    if (fields.tool === 'spawnAgent') {
      const receivers = Array.isArray(fields.receiverThreadIds) ? fields.receiverThreadIds : []
      for (const id of new Set(receivers.map(textOf))) {
        if (id && !agents.has(id)) events.push(started(id, fields))
      }
    }
    for (const [id, told] of Object.entries(fieldsOf(fields.agentsStates))) {
      const { status, message } = fieldsOf(told)
      const state = AGENT_STATE.get(status)
      if (!state || agents.get(id) !== 'working') continue
      if (state === 'working') {
        if (!events.some((event) => event.id === id)) events.push({ kind: 'agent', id, state })
        continue
      }
      agents.set(id, state)
      const lines = (textOf(message) ?? '').trim().split('\n')
      const result = lines.slice(0, 12).join('\n').slice(0, 1_200) || undefined
      events.push(present({ kind: 'agent', id, state, result }))
    }
    return events
  }

  /** One that had done its part may be given more. */
  function goneOn(id: string): HelperAgent[] {
    if (!beside.has(id) || agents.get(id) === 'working') return []
    agents.set(id, 'working')
    return [{ kind: 'agent', id, state: 'working' }]
  }

  function activity(fields: Fields): HelperAgent[] {
    const id = textOf(fields.agentThreadId)
    if (!id) return []
    if (fields.kind === 'started') {
      if (agents.has(id)) return []
      agents.set(id, 'working')
      beside.add(id)
      const name = textOf(fields.agentPath)?.split('/').at(-1) || 'A helper of its own'
      const model = textOf(fields.model) || undefined
      return [present({ kind: 'agent', id, state: 'started', name, model })]
    }
    const state = ACTIVITY.get(fields.kind)
    if (!state || agents.get(id) !== 'working') return []
    agents.set(id, state)
    return [{ kind: 'agent', id, state }]
  }

  function started(id: string, fields: Fields): HelperAgent {
    agents.set(id, 'working')
    const sender = textOf(fields.senderThreadId)
    const prompt = textOf(fields.prompt)?.trim() || undefined
    return present({
      kind: 'agent',
      id,
      state: 'started',
      name: prompt ? short(prompt.split('\n', 1).join(), 60) : 'A helper of its own',
      asked: prompt,
      model: textOf(fields.model) || undefined,
      parent: isOther(sender) && agents.has(sender) ? sender : undefined,
    })
  }

  return {
    feed,
    /** The main thread’s id. */
    get session() {
      return session
    },
    set session(id) {
      session = id
    },
    /** The id of the turn at work. */
    get turn() {
      return turn
    },
    /** Sub-agents work on, whatever the main thread does. */
    get agentsWork() {
      return [...beside].some((id) => agents.get(id) === 'working')
    },
    /** The last words said in the main thread: the turn’s answer. */
    get last() {
      return last
    },
  }
}

type StepWords = Omit<HelperStep, 'kind' | 'id'>

/** An item of the main thread as a step; undefined for one that isn’t shown. */
function itemStep(folder: string, item: Fields, done: boolean): StepWords | undefined {
  const refused = item.status === 'declined'
  const failed = refused || item.status === 'failed'
  const state = done ? (failed ? 'failed' : 'done') : 'doing'
  switch (item.type) {
    case 'commandExecution':
      return done ? commandEnd(item) : commandStart(withoutShell(textOf(item.command) ?? ''))
    case 'fileChange': {
      const files = touchesOf(folder, item.changes)
      const words: StepWords = { state, text: changeWords(files), files, sort: 'edit' }
      if (refused) words.detail = 'Not changed: the answer was no'
      if (done) return { ...words, changes: failed ? undefined : item.changes }
      return { ...words, tool: 'apply_patch', input: { files: files.map(({ path }) => path) } }
    }
    case 'webSearch': {
      const text = 'Searched the web'
      return { state: done ? 'done' : 'doing', text, detail: textOf(item.query), sort: 'read' }
    }
    case 'mcpToolCall': {
      const [server, tool] = [textOf(item.server), textOf(item.tool)]
      const text = `Used ${tool || server || 'a tool'}`
      const name = server && tool ? `mcp__${server}__${tool}` : undefined
      return { state, text, sort: 'other', tool: done ? undefined : name }
    }
    default:
      return undefined
  }
}

function commandStart(command: string): StepWords {
  const words = commandStep(command)
  return { state: 'doing', ...words, detail: short(command), tool: 'shell', input: { command } }
}

function commandEnd({ exitCode, status, aggregatedOutput }: Fields): StepWords {
  const exit = numberOf(exitCode)
  const output = textOf(aggregatedOutput) ?? ''
  const failed = (exit !== undefined && exit !== 0) || status === 'failed' || status === 'declined'
  const end: StepWords = { state: 'done', text: '', output: kept(output), exit }
  return failed ? { ...end, state: 'failed', detail: whyFailed(status, output, exit) } : end
}

function whyFailed(status: unknown, output: string, exit: number | undefined): string {
  if (status === 'declined') return 'Not run: the answer was no'
  const text = output.trimEnd()
  const lastLine = text.slice(text.lastIndexOf('\n') + 1)
  return short(lastLine, 200) || (exit === undefined ? 'It didn’t finish' : `exit ${exit}`)
}
