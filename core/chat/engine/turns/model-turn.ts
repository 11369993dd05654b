import { turn } from '#packages/agent'
import { problemOf, type Run, TessaryError } from '#packages/contracts'
import { agent } from '../../agent/index.ts'
import type { AppLine } from '../../agent/state.ts'
import type { ChatRecord } from '../chats/rows.ts'
import type { EndState } from '../chats/states.ts'
import { endOf } from '../chats/states.ts'
import { titleOf } from '../words/titles.ts'
import { exchangeOf, type LoopParts } from './exchange.ts'
import type { Going } from './going.ts'
import { failTurn, keepDraft, settleTurn, type TurnUnderWay } from './turn-end.ts'
import { depsOf, inputOf, type TurnWords } from './turn-input.ts'

export interface TurnOptions {
  going: Going
  /** Whose functions there are. */
  owners(): AppLine[]
  /** Called once the chat can take its next turn. */
  leave(): void
}

/**
 * Runs one turn of the chat agent, and answers its run. It never fails: what goes wrong is written
 * down in the chat.
 */
export async function modelTurn(
  parts: LoopParts,
  chat: ChatRecord,
  said: TurnWords,
  { going, owners, leave }: TurnOptions,
): Promise<Run | undefined> {
  const { e, chats, isClosed } = parts
  const { id } = chat
  const under: TurnUnderWay = { chat: id, said, going }
  /** Whatever is written of a chat that was removed would stay for good. */
  const isThere = () => !isClosed() && chats.get(id) !== undefined

  try {
    const result = await work(parts, under, chat, owners)
    if (isThere()) settleTurn(parts, under, result)
  } catch (error) {
    if (isThere()) failTurn(parts, under, problemOf(error))
  }

  // One step that fails must not keep the next from the turn’s end.
  if (isThere()) {
    guarded(e, `the end of a turn of ${id} broke`, () => {
      keepDraft(parts, under)
      under.exchange?.end()
    })
  }
  leave()
  if (!isThere()) return undefined
  const run = under.run && e.runs.get(under.run)
  guarded(e, `${id} couldn’t say its turn ended`, () => {
    endIn(parts, id, run ? endOf(run.state) : 'failed')
  })
  return run || undefined
}

export function endIn({ e, chats }: LoopParts, chat: string, state: EndState) {
  // Only from there is the way to its end, and what couldn’t start never came to it.
  chats.move(chat, 'working')
  chats.move(chat, state, e.store.now())
  e.events.emit({ kind: 'signals' })
}

export function guarded(e: LoopParts['e'], what: string, work: () => void) {
  try {
    work()
  } catch (error) {
    const { line, detail } = problemOf(error)
    e.log(`chat: ${what}: ${line}`, detail)
  }
}

async function work(
  parts: LoopParts,
  under: TurnUnderWay,
  given: ChatRecord,
  owners: TurnOptions['owners'],
) {
  const { e, chats, record } = parts
  const { said, going } = under
  // Waits only where it must, so that whoever said something sees the chat at work at once.
  const chat = given.model ? withRun(parts, given) : await withPick(parts, given)
  const n = record.exchanges(chat.id) + 1
  under.n = n
  const run = startRun(parts, chat, said, n)
  under.run = run.id
  const exchange = exchangeOf(parts, { chat: chat.id, n, run, woke: said.job })
  under.exchange = exchange
  chats.move(chat.id, 'working', e.store.now())
  e.events.emit({ kind: 'signals' })
  if (!chat.model) {
    throw new TessaryError('No model is set up.', {
      fix: 'Connect one in Settings › Accounts, then ask again.',
    })
  }
  const { live } = exchange
  return turn(
    agent,
    inputOf(parts, chat, said, { going, live, apps: owners() }),
    depsOf(parts, chat, live),
  )
}

/** The chat with the run that its model means. */
function withRun({ e, chats }: LoopParts, chat: ChatRecord) {
  if (chat.model.startsWith('@')) return chat
  const { model } = e.models.who.asRun({ model: chat.model }, 'A chat')
  return (model !== chat.model && chats.update(chat.id, { model })) || chat
}

/** A chat that was started before any model was there gets the picker’s pick. */
async function withPick({ chats, providers }: LoopParts, chat: ChatRecord) {
  const { pick } = await providers.chatModels()
  return (pick.model && chats.update(chat.id, pick)) || chat
}

function startRun(
  { e, providers }: LoopParts,
  { id, model }: ChatRecord,
  { text, job }: TurnWords,
  n: number,
) {
  const known = providers.modelOf(model)
  return e.runs.start({
    app: 'chat',
    function: n === 1 ? 'chat.start' : 'chat.reply',
    origin: job ? 'wake' : 'chat',
    what: job ? `Woke for ${titleOf(text)}` : titleOf(text),
    chat: id,
    input: { text },
    provider: known?.provider ?? 'OpenRouter',
    ...(known ? { model: { name: known.name, logo: known.logo, id: model } } : {}),
  })
}
