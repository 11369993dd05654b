import { isRecord } from '../is-record.ts'

/** Something about the person, their devices, friends or chats changed. */
export const PEOPLE_EVENT = { kind: 'app', app: 'tessary', what: 'people' } as const

/** A thread that phones show changed. */
export interface ThreadEvent {
  kind: 'app'
  app: 'tessary'
  what: 'thread'
  id: string
}

export function isThreadEvent(value: unknown): value is ThreadEvent {
  return isOurs(value, 'thread') && typeof value.id === 'string'
}

/** The theme that the person’s devices share changed. */
export interface ThemeEvent {
  kind: 'app'
  app: 'tessary'
  what: 'theme'
  theme: object
}

export function isThemeEvent(value: unknown): value is ThemeEvent {
  return isOurs(value, 'theme') && typeof value.theme === 'object' && value.theme !== null
}

/** What devices and people said to each other lately. */
export interface TalkEvent {
  kind: 'talk'
  talk: unknown[]
}

export function isTalkEvent(value: unknown): value is TalkEvent {
  return isRecord(value) && value.kind === 'talk' && Array.isArray(value.talk)
}

function isOurs(value: unknown, what: string): value is Record<string, unknown> {
  return isRecord(value) && value.kind === 'app' && value.app === 'tessary' && value.what === what
}
