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
  const atWork = new Set(view?.items.flatMap(appsAtWork))
  if (!view || isWorking(view)) atWork.add('chat')

  return (event: EngineEvent): boolean => {
    if (event.kind === 'setup' || event.kind === 'ask') return true
    if (event.kind === 'app' && event.app === 'chat')
      return event.id === id && event.what !== 'turn'
    if (event.kind === 'run' && event.chat === id) return true
    // A device that came or went.
    if (event.kind === 'app' && event.app === 'tessary') return true
    return 'app' in event && atWork.has(event.app)
  }
}

/** Whether an open chat’s turns may look different after it. */
export function changesTurns(id: string, view?: ChatView | null) {
  const changes = changesChat(id, view)
  return (event: EngineEvent): boolean =>
    changes(event) || (event.kind === 'app' && event.what === 'turn' && event.id === id)
}

/** A turn runs, whether or not it waits for the person. */
export function isWorking({ state }: Pick<ChatView, 'state'>): boolean {
  return state === 'working' || state === 'waiting'
}

function appsAtWork(item: ChatView['items'][number]): string[] {
  return item.kind === 'work' && item.work.state === 'working' ? [item.work.app] : []
}
