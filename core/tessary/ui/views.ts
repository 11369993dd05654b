import { type EngineEvent, PEOPLE_EVENT } from '#packages/contracts'
import { type Reading, request, routeOf, useRead } from '#packages/ui'
import type { chatView } from '../engine/chats/view/chat-view.ts'
import type { ChatSummary } from '../engine/chats/view/summaries.ts'
import type { profileView } from '../engine/friends/knocks/profile.ts'
import type { groupView } from '../engine/groups/view/group-view.ts'
import type { friendView, knockView } from '../engine/view/friend-view.ts'
import type { DevicesView } from './devices/views.ts'

export type Friend = ReturnType<typeof friendView>
export type Knock = ReturnType<typeof knockView>
export type Group = Omit<NonNullable<ReturnType<typeof groupView>>, 'members'> & {
  members: Member[]
}
export type ChatShown = ReturnType<typeof chatView>
export type MessageShown = ChatShown['msgs'][number]

/** Somebody in a group; of the person themselves only the first lines are told. */
export interface Member {
  handle: string
  root: string
  you?: boolean
  admin?: boolean
  /** They made the group. */
  made?: boolean
  on: boolean
  /** How many devices of theirs are known. */
  devices: number
  name?: string
  pic?: string
  seen?: number
  friend?: boolean
  /** This person asked them to be friends. */
  asked?: boolean
  /** The admin on whose word alone their keys are held. */
  vouched?: string
  /** The admin who vouched for other keys than those held here. */
  clash?: string
  /** No device of theirs is known. */
  unverified?: boolean
}

export interface Invite {
  id: string
  made: number
  group?: { id?: string; name?: string }
  /** The plot that it was made from, and the one kept for whoever accepts it next. */
  plot?: number
  next?: number
  by: { handle: string; at: number }[]
}

/** What GET /tessary answers, and every press of the app. */
export interface TessaryView extends DevicesView {
  /** Null until this home has one. */
  handle: string | null
  friends: Friend[]
  invites: Invite[]
  profile: ReturnType<typeof profileView>
  knocks: Knock[]
  chats: ChatSummary[]
  groups: Group[]
  /** Friends see when this person has read their messages. */
  receipts: boolean
}

/** People, chats and devices: every part of the screen reads the same view. */
export function useTessary(): Reading<TessaryView> {
  return useRead<TessaryView>('/tessary', changesPeople)
}

export function changesPeople(event: EngineEvent): boolean {
  return event.kind === PEOPLE_EVENT.kind && 'app' in event && event.app === PEOPLE_EVENT.app
}

/**
 * Presses a route of the app and shows the view that it answers:
 * `const press = pressesOf(reading)`, `press(['friends', handle, 'remove'])`.
 */
export function pressesOf({ show }: Pick<Reading<TessaryView>, 'show'>) {
  return async <More = unknown>(path: string[], body: object = {}): Promise<TessaryView & More> => {
    const answer = await request<TessaryView & More>('POST', `/tessary/${routeOf(...path)}`, body)
    show(answer)
    return answer
  }
}

export type PressTessary = ReturnType<typeof pressesOf>
