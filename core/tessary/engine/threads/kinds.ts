import { THREAD_KINDS, type ThreadKind } from '#packages/contracts'
import type { Session } from '#packages/sessions'

/** How a phone says something in a thread, and stops it, at the door of the app it belongs to. */
interface Says {
  app: string
  /** Takes `text` and `files`. */
  say(thread: string): string
  stop?(thread: string): string
}

/** The kinds of threads that a phone can talk in. */
const SAYS: Partial<Record<ThreadKind, Says>> = {
  chat: {
    app: 'chat',
    say: (thread) => `/chats/${encodeURIComponent(thread)}/messages`,
    stop: (thread) => `/chats/${encodeURIComponent(thread)}/stop`,
  },
  code: {
    app: 'code',
    say: (thread) => `/code/sessions/${encodeURIComponent(thread)}/say`,
    stop: (thread) => `/code/sessions/${encodeURIComponent(thread)}/stop`,
  },
  lab: {
    app: 'lab',
    say: (thread) => `/lab/experiments/${encodeURIComponent(experimentOf(thread))}/turns`,
    stop: (thread) => `/lab/experiments/${encodeURIComponent(experimentOf(thread))}/stop`,
  },
}

/** What a thread without a title or a word in it is called. */
export const KIND_WORD: Record<ThreadKind, string> = {
  chat: 'Chat',
  code: 'Code session',
  lab: 'Experiment',
  design: 'Design',
  inbox: 'Inbox',
  automation: 'Automation',
  make: 'Extension',
}

/** A session of another kind shows as its app’s. */
export function kindOf({ kind, app }: Pick<Session, 'kind' | 'app'>): ThreadKind {
  return [kind, app].find(isThreadKind) ?? 'automation'
}

export function isThreadKind(value: unknown): value is ThreadKind {
  return THREAD_KINDS.includes(value as ThreadKind)
}

/** How its kind is talked with; nothing for a kind that isn’t, or another app’s session. */
export function saysOf(session: Session): Says | undefined {
  const says = SAYS[kindOf(session)]
  return says?.app === session.app && !isBesideTab(session) ? says : undefined
}

/** Whether it is an experiment’s. */
export function isLab(session: Session): boolean {
  return kindOf(session) === 'lab' && session.app === 'lab' && !isBesideTab(session)
}

/** A chat beside one of the Lab’s tabs drives what is open there, on the computer: a phone only reads it. */
function isBesideTab({ id }: Session): boolean {
  return /^lab-(?:tool|file):/.test(id)
}

/** The experiment that a Lab session is about. */
export function experimentOf(thread: string): string {
  return thread.replace(/^lab-/, '')
}
