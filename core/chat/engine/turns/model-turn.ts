import { present, problemOf, TessaryError } from '#packages/contracts'
import { agent } from '../../agent/index.ts'
import type { ChatRecord } from '../chats/rows.ts'
import { modelOf } from '../models/chat-model.ts'
import { withMemory } from '../models/picker.ts'
import { titleOf } from '../words/titles.ts'
import { exchangeOf, type LoopParts } from './exchange.ts'
import type { Going } from './going.ts'
import {
  endRun,
  failRun,
  isOpening,
  keepDraft,
  type TurnUnderWay,
  writeFailure,
} from './turn-end.ts'
import { inputOf, type TurnWords } from './turn-input.ts'

/**
 * Runs one turn of the chat agent. It never fails: what goes wrong is written down in the chat.
 * Answers whether the model had answered before the turn broke off.
 */
export async function modelTurn(
  parts: LoopParts,
  given: ChatRecord,
  said: TurnWords,
  running: Going,
): Promise<{ run?: string; answered: boolean }> {
  const { e, chats, late, isClosed } = parts
  const chat = given.id
  const turn: TurnUnderWay = { chat, said, running }

  /** Whatever is written of a chat that was removed would stay for good. */
  const ifThere = (step: () => void) => () => {
    if (!isClosed() && chats.get(chat)) step()
  }
  const atEnd = (step: () => void) => late.write(chat, ifThere(step))

  let ended: 'reply' | 'stopped' | undefined
  try {
    const result = await answer(parts, turn, given)
    ended = result.ended
    atEnd(() => endRun(parts, turn, result))
  } catch (error) {
    const problem = problemOf(error)
    const write = ifThere(() => {
      writeFailure(parts, turn, problem)
      wordsWritten(parts, turn)
    })
    // Whoever said words that aren’t written yet is told to say them again.
    if (isWritten(parts, turn)) late.write(chat, write)
    else if (!guarded(e, `a failed turn of ${chat} couldn’t be written down`, write)) {
      running.written.reject(error)
    }
    atEnd(() => failRun(parts, turn, problem))
  }
  running.written.resolve()

  const { exchange, run } = turn
  if (ended !== 'reply') atEnd(() => keepDraft(parts, turn))
  if (exchange) {
    atEnd(exchange.handOn)
    atEnd(exchange.end)
  }
  return present({ run, answered: ended !== undefined })
}

/** Whether the work was done; what it throws is logged. */
export function guarded(e: LoopParts['e'], what: string, work: () => void): boolean {
  try {
    work()
    return true
  } catch (error) {
    const { line, detail } = problemOf(error)
    e.log(`chat: ${what}: ${line}`, detail)
    return false
  }
}

async function answer(parts: LoopParts, turn: TurnUnderWay, given: ChatRecord) {
  const { e, chats, record } = parts
  const { said, running } = turn
  // Waits only where it must, so that whoever said something sees the chat at work at once.
  const chat = given.model ? withRun(parts, given) : await withPick(parts, given)
  const n = record.exchanges(chat.id) + 1
  turn.n = n
  const run = startTurnRun(parts, chat, said, n)
  turn.run = run.id
  turn.exchange = exchangeOf(parts, { chat: chat.id, n, run, woke: said.job })
  chats.move(chat.id, 'working', e.store.now())
  e.events.emit({ kind: 'signals' })
  if (!chat.model) {
    throw new TessaryError('No model is set up.', {
      fix: 'Connect one in Settings › Accounts, then ask again.',
    })
  }
  const { live } = turn.exchange
  const answering = e.agents.turn(agent, inputOf(parts, chat, said, { running, live }))
  // It writes the words down before its first wait.
  if (isWritten(parts, turn)) wordsWritten(parts, turn)
  return answering
}

function isWritten({ record }: LoopParts, { chat, n }: TurnUnderWay) {
  return record.of(chat).some((entry) => entry.exchange === n && isOpening(entry))
}

/** Whoever said them can be told so, and the entry that showed them until now can go. */
function wordsWritten({ e, record }: LoopParts, { chat, said, running }: TurnUnderWay) {
  running.written.resolve()
  dropShown({ e, record }, chat, said.entry)
}

/** Takes away the entry that showed words until their turn or press had written them itself. */
export function dropShown(
  { e, record }: Pick<LoopParts, 'e' | 'record'>,
  chat: string,
  entry: string | undefined,
) {
  if (!entry) return
  guarded(e, `words of ${chat} stand there twice`, () => record.sessions.entries.del(entry))
}

/** The chat with the run that its model means. */
function withRun({ e, chats }: LoopParts, chat: ChatRecord) {
  if (chat.model.startsWith('@')) return chat
  const { model } = e.models.who.asRun({ model: chat.model }, 'A chat')
  return (model !== chat.model && chats.update(chat.id, { model })) || chat
}

/** A chat that was started before any model was there gets the picker’s pick. */
async function withPick({ e, chats }: LoopParts, chat: ChatRecord) {
  const { pick } = await withMemory(e)
  return (pick.model && chats.update(chat.id, pick)) || chat
}

function startTurnRun({ e }: LoopParts, { id, model }: ChatRecord, said: TurnWords, n: number) {
  const { text, shown = text, job } = said
  const details = modelOf(e, model)
  return e.runs.start(
    present({
      app: 'chat',
      function: n === 1 ? 'chat.start' : 'chat.reply',
      origin: job ? 'wake' : 'chat',
      what: job ? `Woke for ${titleOf(text)}` : titleOf(shown),
      chat: id,
      input: { text },
      provider: details?.provider ?? 'OpenRouter',
      model: details && { name: details.name, logo: details.logo, id: model },
    }),
  )
}
