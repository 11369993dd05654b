import type { EngineEvent } from '#packages/contracts'
import type { ChatView } from '../engine/view/types.ts'

/** Whether the lists of chats may look different after it. */
export function changesChats(event: EngineEvent): boolean {
  if (event.kind === 'ask') return true
  if (!('app' in event) || event.app !== 'chat') return false
  return event.kind === 'run' || (event.kind === 'app' && event.what === 'chat')
}

/** Whether there may be other models, accounts or money after it. */
export function changesSetup(event: EngineEvent): boolean {
  return event.kind === 'setup' || (event.kind === 'app' && event.app === 'models')
}

/**
 * Whether an open chat may look different after it. What its own work does is told by the apps
 * that do it, so those are heard while they are at it, and nobody else.
 */
export function changesChat(id: string, view?: ChatView | null) {
  const apps = appsAtWork(view)
  if (!view || isAtWork(view)) apps.add('chat')
  const isWriting = liveReplyOf(view) !== undefined

  return (event: EngineEvent): boolean => {
    if (event.kind === 'setup' || event.kind === 'ask') return true
    if (event.kind === 'run' && event.chat === id) return true
    // More words of the reply at its end are read by themselves.
    if (isMoreWords(id, event)) return !isWriting
    if (event.kind === 'app' && event.app === 'chat')
      return event.id === id && event.what !== 'turn'
    // A device came or went.
    if (event.kind === 'app' && event.app === 'tessary') return true
    return 'app' in event && apps.has(event.app)
  }
}

/** Whether the reply that is being written in a chat has grown. */
export function isMoreWords(id: string, event: EngineEvent): boolean {
  return event.kind === 'app' && event.app === 'chat' && event.what === 'draft' && event.id === id
}

/** The reply at a chat’s end, while it is being written. */
export function liveReplyOf(view?: ChatView | null) {
  const last = view?.items.at(-1)
  return last?.kind === 'reply' && last.live ? last : undefined
}

/** Whether an open chat’s turns may look different after it. */
export function changesTurns(id: string, view?: ChatView | null) {
  const apps = appsAtWork(view)
  return (event: EngineEvent): boolean => {
    if (event.kind === 'app' && event.app === 'chat')
      return event.id === id && event.what === 'turn'
    return 'app' in event && apps.has(event.app)
  }
}

/** A turn runs, whether or not it waits for the person. */
export function isAtWork({ state }: Pick<ChatView, 'state'>): boolean {
  return state === 'working' || state === 'waiting'
}

/** The apps that work for a chat now. */
function appsAtWork(view?: ChatView | null): Set<string> {
  const works = view?.items.flatMap((item) => (item.kind === 'work' ? item.work : []))
  return new Set(works?.flatMap(({ app, state }) => (state === 'working' ? app : [])))
}
