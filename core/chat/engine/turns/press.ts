import { renderCard } from '#packages/agent'
import {
  type Caller,
  type Card,
  cardOfFailure,
  type Named,
  present,
  problemOf,
  type Run,
} from '#packages/contracts'
import type { ChatRecord } from '../chats/rows.ts'
import type { EndState } from '../chats/states.ts'
import { titleOf } from '../words/titles.ts'
import { type Exchange, exchangeOf, type LoopParts } from './exchange.ts'

/** A button that runs one function as a turn of the chat, without a model. */
export interface Press {
  /** The button’s words, as the person saw them. */
  words: string
  /** What the chat’s model is told that the person did. */
  told: string
  /** The function. */
  call: string
  input: Record<string, unknown>
  /** A sentence after the card’s summary in the reply. */
  after?: string
  /** The phone that it was pressed on: only what that may do is done. */
  web?: Named
}

/** What came of a press’s call, as the chat is told. */
interface Outcome {
  card?: Card
  /** What the chat’s model reads of it. */
  result: string
  /** Why it failed. */
  line?: string
  detail?: string
}

const STOPPED = 'stopped: you pressed Stop before it came back.'

/**
 * Runs a press as a turn of its chat. No model is asked, but the next one reads the call as if it
 * had made it itself. Answers how the chat ends.
 */
export async function pressedTurn(
  parts: LoopParts,
  { id: chat }: ChatRecord,
  press: Press,
  signal: AbortSignal,
): Promise<EndState> {
  const { e, chats, record, late, isClosed } = parts
  const n = record.exchanges(chat) + 1
  const run = startPressRun(parts, chat, press)
  const exchange = exchangeOf(parts, { chat, n, run, pressed: true })
  chats.move(chat, 'working', e.store.now())
  e.events.emit({ kind: 'signals' })
  try {
    return await carryOut(parts, press, { chat, n, run, exchange, signal })
  } catch (error) {
    if (!isClosed()) e.runs.end(run.id, 'failed', { error: problemOf(error) })
    throw error
  } finally {
    late.write(chat, exchange.end)
  }
}

interface Pressed {
  chat: string
  n: number
  run: Run
  exchange: Exchange
  signal: AbortSignal
}

async function carryOut(
  { e, record, turns, isClosed }: LoopParts,
  press: Press,
  { chat, n, run, exchange, signal }: Pressed,
): Promise<EndState> {
  const { words, told, call: name, input, web } = press
  const trace = turns.trace(exchange.live)
  record.add({ kind: 'user', chat, exchange: n, text: told, shown: words })
  const call = { id: `press-${n}`, name: 'call', args: { name, args: input } }
  const app = e.registry.get(name)?.app
  trace({ kind: 'call', id: call.id, tool: call.name, args: call.args })
  const step = e.runs.step(run.id, words, app ? { app } : {})

  const stop = Promise.withResolvers<undefined>()
  signal.addEventListener('abort', () => stop.resolve(undefined), { once: true })
  const caller: Caller = present({ origin: 'button', user: true, chat, run: run.id, web })
  const outcome = await Promise.race([
    e.dispatch(name, input, caller).then(outcomeOfCard, outcomeOfError),
    stop.promise,
  ])
  if (isClosed()) return 'stopped'

  const write = (result: string, card?: Card) => {
    record.add({ kind: 'call', chat, exchange: n, call })
    record.add({ kind: 'result', chat, exchange: n, call, result, card })
  }
  if (!outcome || signal.aborted || e.runs.isStopped(run.id)) {
    e.runs.updateStep(step.id, { state: 'done', text: 'Stopped' })
    write(STOPPED)
    if (!e.runs.isStopped(run.id)) e.runs.stop(run.id)
    return 'stopped'
  }

  const { card, result, line, detail } = outcome
  e.runs.updateStep(step.id, {
    state: line === undefined ? 'done' : 'failed',
    text: (card ? card.summary : line) || words,
    detail: detail || undefined,
  })
  write(result, card)
  for (const ref of card?.made ?? []) trace({ kind: 'made', ref })
  trace({
    kind: 'back',
    id: call.id,
    result,
    failed: line !== undefined,
    card,
  })
  record.add({ kind: 'assistant', chat, exchange: n, text: pressReply(outcome, press) })
  if (line === undefined) e.runs.end(run.id, 'worked')
  else e.runs.end(run.id, 'failed', { error: { line } })
  exchange.handOn()
  return line === undefined ? 'done' : 'failed'
}

function startPressRun({ e }: LoopParts, chat: string, { words, call }: Press): Run {
  return e.runs.start({
    app: 'chat',
    function: 'chat.reply',
    origin: 'button',
    what: titleOf(words),
    chat,
    input: { text: words, pressed: call },
  })
}

function outcomeOfCard(card: Card): Outcome {
  const result = renderCard(card)
  return card.state === 'failed' && !card.declined
    ? { card, result, line: card.error?.line ?? card.summary }
    : { card, result }
}

function outcomeOfError(thrown: unknown): Outcome {
  const card = cardOfFailure(thrown)
  if (card) return outcomeOfCard(card)
  const { line, fix, detail } = problemOf(thrown)
  return { result: `error: ${line}${fix ? ` ${fix}` : ''}`, line, detail }
}

function pressReply({ card, line }: Outcome, { after }: Press): string {
  if (line !== undefined) return `Couldn’t: ${line.replace(/\.$/, '')}.`
  return [card?.summary, after].filter(Boolean).join('. ').replaceAll('..', '.')
}
