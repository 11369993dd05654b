import { rmSync } from 'node:fs'
import { inTurn } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { sessionOf, threadDir } from '../places/sessions.ts'
import { changed } from '../state/changed.ts'
import { lab } from '../state/lab.ts'
import { turnOf, whenFree } from '../state/live-turns.ts'
import { stopTurn } from '../turns/turn-in.ts'
import type { ChatAnswer, TakenSide } from '../types/tabs.ts'
import { hashOfTab } from './address.ts'
import { chatToExperiment } from './chat-to-experiment.ts'
import { sideKey, sideOf } from './side-of.ts'
import { messagesIn } from './side-words.ts'

export { sideFence } from './side-fence.ts'

/** One after another: a chat that is being copied may not be thrown away. */
const moves = perEngine(() => inTurn())

/** What is to become of the chats beside closed tabs. */
const closing = perEngine(() => {
  const { state } = lab().h
  const answers = () => state.get<Record<string, ChatAnswer>>('closing-chats', {})
  return {
    all: () => Object.entries(answers()),
    set(key: string, answer?: ChatAnswer) {
      const { [key]: _, ...others } = answers()
      state.set('closing-chats', answer ? { ...others, [key]: answer } : others)
    },
  }
})

/** Makes an experiment of the chat beside a tab; `drop` takes the chat away from there. */
export async function takeSide(
  address: string,
  { drop = false }: { drop?: boolean } = {},
): Promise<TakenSide> {
  // What can have no chat is refused there.
  const key = sideKey(address) ?? sideOf(address).at
  return moves()(() => takeNow(key, drop))
}

/** Keeps or drops the chat beside a tab that closes. A turn at work is stopped, and its end awaited by itself. */
export async function closeSide(
  address: string,
  answer?: ChatAnswer,
): Promise<TakenSide | undefined> {
  const key = sideKey(address)
  if (!key || !answer) return undefined
  // A quit may come before it is done.
  closing().set(key, answer)
  if (!turnOf(key)) return settle(key, answer)
  whenFree(key, () => {
    settle(key, answer).catch(logUnkept)
  })
  await stopSide(key)
  return undefined
}

/** Stops the turn beside a tab, and the messages that wait for its end. */
export async function stopSide(key: string) {
  const { tasks } = lab().e
  const open = hashOfTab(key)
  const waiting = tasks.open().filter((task) => task.app === 'lab' && task.open === open)
  // The queue first: the next of it begins as the turn ends.
  const stops = waiting.reverse().map(({ id }) => tasks.stop(id))
  stopTurn(key)
  await Promise.all(stops)
}

export function logUnkept(error: unknown): undefined {
  lab().log('lab: the chat beside a closed tab wasn’t kept', error)
}

/** Throws away the chat beside a tab, with its files. */
export function dropThread(address: string) {
  const key = sideKey(address)
  if (!key) return
  const { e, log } = lab()
  e.sessions.clear(sessionOf(key))
  try {
    rmSync(threadDir(key), { recursive: true, force: true })
  } catch (error) {
    log('lab: the chat’s own place wasn’t deleted', error)
  }
  changed('thread', key)
}

/** Does with the chats of closed tabs what a quit came before. */
export async function settleLeft() {
  for (const [key, answer] of closing().all()) await settle(key, answer).catch(logUnkept)
}

async function settle(key: string, answer: ChatAnswer): Promise<TakenSide | undefined> {
  try {
    return await moves()(async () => {
      if (answer === 'keep') return messagesIn(key) > 0 ? takeNow(key, true) : undefined
      if (!turnOf(key)) dropThread(key)
      return undefined
    })
  } finally {
    if (!lab().closed.aborted) closing().set(key)
  }
}

async function takeNow(key: string, drop: boolean): Promise<TakenSide> {
  const experiment = await chatToExperiment(key, drop)
  // Whoever opened the tab again meanwhile may be talking there.
  if (drop && !turnOf(key)) dropThread(key)
  return experiment
}
