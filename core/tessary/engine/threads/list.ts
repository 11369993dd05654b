import { type Caller, THREADS_MOST, type ThreadKind } from '#packages/contracts'
import type { FeatureState } from '../types/feature-state.ts'
import type { ThreadList, ThreadRow } from '../types/threads.ts'
import { isShown } from './is-shown.ts'
import { isThreadKind } from './kinds.ts'
import { lookAt } from './look.ts'
import { listedChats, rowOf } from './rows.ts'

/** This computer’s threads, the newest first; those of one state or kind when that is given. */
export async function threadsOf(
  n: FeatureState,
  caller: Caller,
  state?: string,
  kind?: string,
): Promise<ThreadList> {
  const look = lookAt(n)
  const chats = await listedChats(n, caller)
  const rows = candidates(n, isThreadKind(kind) ? kind : undefined)
    .values()
    .filter((session) => isShown(n, session))
    .filter(({ id, kind, app }) => kind !== 'chat' || app !== 'chat' || !chats || chats.has(id))
    .map((session) => rowOf(n, look, session, chats))
    .filter(({ id, state }) => !chats?.get(id)?.archived || isActive(state))
    .take(THREADS_MOST)
  const threads = [...rows].sort((a, b) => b.at - a.at)
  const inState = (wanted?: string) => threads.filter((thread) => thread.state === wanted)
  return {
    threads: state === 'waiting' || state === 'working' ? inState(state) : threads,
    counts: {
      all: threads.length,
      waiting: inState('waiting').length,
      working: inState('working').length,
    },
    at: n.sw.now(),
  }
}

function isActive(state: ThreadRow['state']): boolean {
  return state === 'working' || state === 'waiting'
}

/** Twice as many as are shown, since some of them may be gone. */
function candidates({ e }: FeatureState, kind?: ThreadKind) {
  const where = kind ? 'kind = ?' : '1=1'
  return e.sessions.rows.find(where, kind ? [kind] : [], 'last desc', 2 * THREADS_MOST)
}
