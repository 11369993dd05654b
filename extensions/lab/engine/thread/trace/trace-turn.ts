import {
  type KeptMessage,
  keepRound,
  roundOf,
  type SentEvent,
  type SentRound,
  type ToolCall,
  type TraceEvent,
} from '#packages/agent'
import { isRecord } from '#packages/contracts'
import { backWords, openArgs, short } from '#packages/engine'
import type { HelperEvent, HelperStep } from '#packages/helpers'
import { threadDir } from '../../places/sessions.ts'
import { lab } from '../../state/lab.ts'
import type { TraceHead, TraceLine } from '../../types/trace.ts'
import { traceFiles, tracePath } from './trace-file.ts'

/** What a coding helper calls the agent’s tools, which the agent tells of itself. */
const SERVED = 'mcp__tessary__'

type Untimed<Line> = Line extends unknown ? Omit<Line, 't'> : never

/**
 * Begins the trace of a chat’s turn `n`; gives what hears the agent and its coding helper. What can’t
 * be written is logged, and the turn goes on.
 */
export function traceTurn(
  key: string,
  n: number,
  head: TraceHead,
): { trace(event: TraceEvent): void; helper(event: HelperEvent): void } {
  const { e, now, closed } = lab()
  const files = traceFiles()
  const record = threadDir(key)
  const path = tracePath(record, n)
  /** The helper’s own steps under way. */
  const open = new Set<string>()
  let previous: { id: string; round: SentRound } | undefined

  /** Readers tell a line’s kind from its beginning, so that comes right after the time. */
  function write({ kind, ...fields }: Untimed<TraceLine>) {
    // What a turn tells after the engine’s end would be written into a home that may be gone.
    if (closed.aborted) return
    files.add(path, { t: now(), kind, ...fields } as TraceLine)
  }

  function openCall(call: ToolCall): ToolCall {
    return { ...call, args: openArgs(e.registry, call.name, call.args) }
  }

  function openMessage(message: KeptMessage): KeptMessage {
    if (message.role !== 'assistant' || !message.calls) return message
    return { ...message, calls: message.calls.map(openCall) }
  }

  function sent(event: SentEvent) {
    const round = roundOf(event)
    const id = `${n}:${event.round}`
    const row = keepRound(id, round, previous)
    previous = { id, round }
    write({ kind: 'sent', ...row, messages: row.messages.map(openMessage) })
  }

  function ownStep({ id, state, tool = 'step', input, text, ...step }: HelperStep) {
    if (state === 'doing') {
      if (tool.startsWith(SERVED)) return
      open.add(id)
      const args = isRecord(input) ? input : {}
      write({ kind: 'call', id, tool, args, own: true, text: text || undefined })
      return
    }
    if (!open.delete(id)) return
    const back = short(step.detail || step.output || text)
    const failed = state === 'failed' || undefined
    write({ kind: 'back', id, back, failed, exit: step.exit })
  }

  files.begin(record, n)
  write({ kind: 'start', ...head, files: head.files?.length ? head.files : undefined })
  files.writeWaiting()

  return {
    trace(event) {
      switch (event.kind) {
        case 'sent':
          return sent(event)
        case 'round': {
          const { kind, model, effort, cost, ms, text, calls } = event
          const { in: read, out, cached } = event.tokens
          return write({
            kind,
            model,
            effort,
            in: read,
            out,
            cached: cached || undefined,
            cost: cost ?? 0,
            ms,
            text,
            calls: calls.map(openCall),
          })
        }
        case 'said':
          return write({ kind: 'said', text: event.text })
        case 'call': {
          const { kind, id, tool, args } = event
          return write({ kind, id, tool, args: openArgs(e.registry, tool, args) })
        }
        case 'back': {
          const { kind, id, result, card, failed } = event
          return write({ kind, id, back: backWords(result, card), failed: failed || undefined })
        }
        case 'steer':
          return write({ kind: 'steer', text: event.text, step: event.step })
      }
    },
    helper(event) {
      switch (event.kind) {
        case 'step':
          return ownStep(event)
        case 'text': {
          const text = event.text.trim()
          return text ? write({ kind: 'said', text }) : undefined
        }
        case 'agent': {
          const { parent: _, tokens: __, ...fields } = event
          return write(fields)
        }
      }
    },
  }
}
