import { isRecord, present } from '#packages/contracts'
import { type Fields, numberOf, recordOf, recordsIn, textOf } from '../shared/fields.ts'
import { kept, short } from '../shared/texts.ts'
import type { HelperAgent, HelperAsk, HelperEvent, HelperStep } from '../types.ts'
import { toolStep } from './tool-words.ts'

/** What only the driver hears: the program asks something of it, or has its answer. */
export type WireEvent =
  | { kind: 'control'; id: string; request: Fields }
  | { kind: 'result'; ok: boolean; text: string; detail?: string }
  /** It begins to work, on words or by itself. */
  | { kind: 'begins' }
  /** All that runs in the background now. */
  | { kind: 'tasks'; commands: string[]; agents: number }

/** An ask comes as a control event, which the driver makes one of. */
export type ReadEvent = Exclude<HelperEvent, HelperAsk | { kind: 'done' | 'failed' }> | WireEvent

const STARTS_AGENT = new Set(['Agent', 'Task'])
const TASK_NEWS = /^task_(started|progress|notification)$/

/**
 * Reads what Claude Code prints, one JSON object a line, into events. One reader for each process.
 * Words that the program read back come as “heard” even when they are empty, since they are counted.
 */
export function reader(folder: string) {
  let session: string | undefined
  let model: string | undefined
  /** The tool uses without a result: their tools, and whether they are shown as steps. */
  const uses = new Map<string, { tool: string; shown: boolean }>()
  /** The tool uses that started a sub-agent, and by a sub-agent’s own id the one that did. */
  const agents = new Set<string>()
  const startedBy = new Map<string, string>()

  function feed(line: string): ReadEvent[] {
    const fields = recordOf(line)
    if (!fields) return []
    session = textOf(fields.session_id) || session
    switch (fields.type) {
      case 'system':
        return system(fields)
      case 'assistant':
        return assistant(fields)
      case 'user':
        return fields.isReplay === true
          ? [{ kind: 'heard', text: textsOf(contentOf(fields), true) }]
          : results(fields)
      case 'control_request': {
        const request = isRecord(fields.request) ? fields.request : {}
        return [{ kind: 'control', id: textOf(fields.request_id) ?? '', request }]
      }
      case 'result':
        return [...windowOf(fields.modelUsage, model), turnResult(fields)]
      default:
        return []
    }
  }

  function system(fields: Fields): ReadEvent[] {
    const subtype = textOf(fields.subtype) ?? ''
    if (subtype === 'init') {
      model = textOf(fields.model) || model
      return [{ kind: 'begins' }]
    }
    if (subtype === 'background_tasks_changed') return [tasksIn(fields.tasks)]
    if (!TASK_NEWS.test(subtype)) return []
    const started = textOf(fields.tool_use_id)
    const id =
      started && agents.has(started) ? started : startedBy.get(textOf(fields.task_id) ?? '')
    if (id === undefined) return []
    const usage = isRecord(fields.usage) ? fields.usage : {}
    const tokens = numberOf(usage.total_tokens)
    if (subtype !== 'task_notification') return [agent({ id, state: 'working', tokens })]
    const result = firstLines(textOf(fields.summary) ?? '')
    return [
      agent({
        id,
        state: agentState(fields.status),
        result,
        tokens,
        ms: numberOf(usage.duration_ms),
      }),
    ]
  }

  /** The sub-agent that a line lies under; null under a tool use that started none. */
  function parentOf(fields: Fields): string | null | undefined {
    const parent = textOf(fields.parent_tool_use_id)
    if (!parent) return undefined
    return agents.has(parent) ? parent : null
  }

  function assistant(fields: Fields): ReadEvent[] {
    const parent = parentOf(fields)
    const message = isRecord(fields.message) ? fields.message : {}
    const tokens = tokensIn(message.usage)
    const events: ReadEvent[] = []
    if (parent) events.push(agent({ id: parent, state: 'working', tokens }))
    else if (parent === undefined && tokens) events.push({ kind: 'context', tokens })

    for (const item of recordsIn(message.content)) {
      const text = textOf(item.text)
      if (item.type === 'text' && text?.trim()) {
        events.push(
          parent ? agent({ id: parent, state: 'working', said: text }) : { kind: 'text', text },
        )
      }
      if (item.type === 'tool_use') events.push(...toolUse(item, parent ?? undefined))
    }
    return events
  }

  function toolUse(item: Fields, parent?: string): ReadEvent[] {
    const id = textOf(item.id)
    const tool = textOf(item.name)
    if (!id || !tool) return []
    const input = isRecord(item.input) ? item.input : {}
    const words = toolStep(folder, tool, input)
    uses.set(id, { tool, shown: words !== undefined })
    const events: ReadEvent[] = []
    if (words) {
      events.push({ kind: 'step', id, state: 'doing', ...words, tool, input })
      if (parent) events.push(agent({ id: parent, state: 'working', step: id }))
    }
    if (STARTS_AGENT.has(tool)) {
      agents.add(id)
      events.push(started(id, input, parent))
    }
    return events
  }

  function results(fields: Fields): ReadEvent[] {
    const parent = parentOf(fields)
    const events: ReadEvent[] = parent ? [agent({ id: parent, state: 'working' })] : []
    const items = recordsIn(contentOf(fields)).filter(({ type }) => type === 'tool_result')
    const toolResult = fields.tool_use_result
    const more = items.length === 1 && isRecord(toolResult) ? toolResult : {}
    for (const item of items) {
      const id = textOf(item.tool_use_id)
      if (id === undefined) continue
      const use = uses.get(id)
      uses.delete(id)
      if (agents.has(id)) events.push(...agentResult(id, item, more))
      if (use?.shown) events.push(stepEnd(id, use.tool, item, more))
    }
    return events
  }

  function agentResult(id: string, item: Fields, more: Fields): ReadEvent[] {
    const own = textOf(more.agentId)
    if (own) startedBy.set(own, id)
    // It works on, and a notification tells its end.
    if (more.status === 'async_launched') return []
    const state = item.is_error === true ? 'failed' : 'done'
    const result = firstLines(textsOf(item.content)) ?? firstLines(textsOf(more.content))
    const [tokens, ms] = [numberOf(more.totalTokens), numberOf(more.totalDurationMs)]
    return [agent({ id, state, result, tokens, ms })]
  }

  return {
    feed,
    /** The tool uses that have no result yet. */
    running: () => [...uses.keys()],
    get session() {
      return session
    },
    get model() {
      return model
    },
  }
}

function agent(news: Omit<HelperAgent, 'kind'>): HelperAgent {
  return present({ kind: 'agent', ...news })
}

function started(id: string, input: Fields, parent?: string): HelperAgent {
  const prompt = textOf(input.prompt)?.trim() || undefined
  const name =
    textOf(input.description)?.trim() || (prompt && short(prompt, 60)) || 'A helper of its own'
  const role = textOf(input.subagent_type) || undefined
  return agent({
    id,
    state: 'started',
    name,
    role,
    asked: prompt,
    model: textOf(input.model),
    parent,
  })
}

function tasksIn(tasks: unknown): ReadEvent {
  const all = recordsIn(tasks)
  const others = all.filter(({ task_type: type }) => type !== 'local_agent')
  const commands = others.map(({ description }) => short(textOf(description) || 'A command'))
  return { kind: 'tasks', commands, agents: all.length - others.length }
}

function agentState(status: unknown): HelperAgent['state'] {
  if (status === 'failed') return 'failed'
  return status === 'stopped' || status === 'killed' ? 'stopped' : 'done'
}

function stepEnd(id: string, tool: string, item: Fields, more: Fields): HelperStep {
  const words = textsOf(item.content, true)
  const output = kept(words)
  if (item.is_error === true) {
    const why = words.split('\n').find((line) => line.trim())
    const code = tool === 'Bash' ? /^Exit code (\d+)/.exec(words)?.[1] : undefined
    return present({
      kind: 'step',
      id,
      state: 'failed',
      text: '',
      output,
      detail: why && short(why, 200),
      exit: code === undefined ? undefined : Number(code),
    })
  }
  const { originalFile: before } = more
  const hasBefore = before === null || typeof before === 'string'
  return { kind: 'step', id, state: 'done', text: '', output, ...(hasBefore ? { before } : {}) }
}

function turnResult(fields: Fields): ReadEvent {
  const ok = fields.subtype === 'success' && !fields.is_error
  const text = textOf(fields.result)?.trim() ?? ''
  if (ok) return { kind: 'result', ok, text }
  // A refused request fails a “success”, and only its text tells why.
  const errors = Array.isArray(fields.errors) ? fields.errors : []
  const reasons = fields.subtype === 'success' ? [text, ...errors] : [fields.subtype, ...errors]
  return { kind: 'result', ok, text, detail: reasons.map(textOf).filter(Boolean).join(': ') }
}

/** The size of the context window, which the program tells by model. */
function windowOf(usage: unknown, model: string | undefined): ReadEvent[] {
  const plain = (name: string) => name.replace(/\[[^\]]*\]$/, '')
  const all = isRecord(usage) ? Object.entries(usage) : []
  const own = all.find(([name, one]) => {
    if (!model) return false
    const canonical = isRecord(one) ? one.canonicalModel : undefined
    return plain(name) === plain(model) || canonical === plain(model)
  })
  const [, used] = own ?? (all.length === 1 ? all[0] : undefined) ?? []
  const window = isRecord(used) ? numberOf(used.contextWindow) : undefined
  return window && window > 0 ? [{ kind: 'context', window }] : []
}

/** All that the model read for this message and wrote in it, which the next one reads again. */
function tokensIn(usage: unknown): number | undefined {
  if (!isRecord(usage)) return undefined
  const parts = [
    usage.input_tokens,
    usage.cache_creation_input_tokens,
    usage.cache_read_input_tokens,
    usage.output_tokens,
  ]
  return parts.reduce<number>((sum, part) => sum + (numberOf(part) ?? 0), 0) || undefined
}

function contentOf({ message }: Fields): unknown {
  return isRecord(message) ? message.content : undefined
}

/** A content’s words; `all` keeps its empty texts as lines. */
function textsOf(content: unknown, all = false): string {
  if (typeof content === 'string') return content
  const texts = recordsIn(content).flatMap(({ text }) => textOf(text) ?? [])
  return texts.filter((text) => all || text).join('\n')
}

/** The beginning of a sub-agent’s answer. */
function firstLines(answer: string): string | undefined {
  const lines = answer.split('\n').filter((line) => !line.startsWith('agentId: '))
  const text = lines.slice(0, 12).join('\n').trim()
  return (text.length > 1_200 ? `${text.slice(0, 1_199)}…` : text) || undefined
}
