import { count } from '#packages/contracts'
import { tabOfChat } from '../tab-chat.ts'
import { tabThing } from '../tab-rules.ts'
import type { Friend, Group, Knock, TessaryView } from '../views.ts'

/** Somebody, or several, as the lists of people show them. */
export interface Talk {
  /** As `tab-rules.ts` names it. */
  tab: string
  name: string
  pic?: string
  /** What there is to know before it is opened. */
  line?: string
  unread: number
  /** When the newest message was written. */
  last: number
  on?: boolean
}

type Named = Pick<Friend, 'handle'> & { name?: string }

export function nameOf({ name, handle }: Named): string {
  return name || `@${handle}`
}

const ENDED: Record<NonNullable<Friend['ended']>, string> = {
  left: 'Left The Tessary',
  cancelled: 'Their invite was cancelled',
  undone: 'Took the invite back',
  removed: 'Isn’t your friend any more',
}

/** What stands under a friend’s name when they aren’t simply a friend. */
export function friendLine({ state, ended }: Friend): string | undefined {
  if (state === 'sent') return 'Hasn’t answered yet'
  return ended && ENDED[ended]
}

export function groupLine({ state, members, invite }: Group): string {
  if (state === 'invited')
    return invite
      ? `${nameOf({ handle: invite.by, name: invite.name })} asks you in`
      : 'Asks you in'
  if (state === 'joining') return 'Letting you in'
  if (state === 'left') return 'You left'
  if (state === 'removed') return 'You were taken out'
  return members.length === 1 ? 'Only you yet' : count(members.length, 'person', 'people')
}

/** What somebody knocked with; one’s own knock says how it stands. */
export function knockLine({ dir, line, gone }: Knock): string {
  if (dir === 'in') return line
  return gone ? 'This link knocks no more' : 'You knocked'
}

/** Everybody that one can talk with: who spoke last comes first, then by name. */
export function talksOf({ friends, groups, chats }: TessaryView): Talk[] {
  const chatOf = new Map(chats.map((chat) => [tabOfChat(chat.chat), chat]))
  const talks = [
    { tab: 'self', name: 'Notes to yourself' },
    ...friends.map((friend) => ({
      tab: `friend:${friend.handle}`,
      name: nameOf(friend),
      pic: friend.pic,
      line: friendLine(friend),
      on: friend.on && friend.state !== 'ended',
    })),
    ...groups.map((group) => ({
      tab: `group:${group.id}`,
      name: group.name,
      line: groupLine(group),
    })),
  ]
  return talks
    .map((talk) => {
      const { unread = 0, last = null } = chatOf.get(talk.tab) ?? {}
      return { ...talk, unread, last: last ?? 0 }
    })
    .sort((a, b) => b.last - a.last || a.name.localeCompare(b.name))
}

/** Why nothing can be written in a chat; undefined where it can. */
export function whyClosed(view: TessaryView, chat: string): string | undefined {
  const { friends, groups, handle, removed, deleted } = view
  if (deleted) return `@${handle} was deleted: nothing goes out from here.`
  if (removed) return 'This computer is off your list: nothing goes out from here.'
  const group = groups.find(({ id }) => id === chat)
  if (group) return group.state === 'in' ? undefined : `${groupLine(group)}.`
  const friend = friends.find(({ handle }) => handle === chat)
  if (!friend || friend.state === 'pinned') return undefined
  if (friend.state === 'sent') return `You can write once ${nameOf(friend)} has answered.`
  return `${friendLine(friend)}.`
}

/** What an open tab is called. */
export function tabName(view: TessaryView, tab: string): string {
  const thing = tabThing(tab)
  if (thing?.kind === 'knock') {
    const isTheirs = ({ handle }: Named) => handle === thing.handle
    return nameOf(view.knocks.find(isTheirs) ?? view.friends.find(isTheirs) ?? thing)
  }
  return talksOf(view).find((talk) => talk.tab === tab)?.name ?? ''
}
