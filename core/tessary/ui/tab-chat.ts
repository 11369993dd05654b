import { type TabThing, tabThing } from './tab-rules.ts'

/** A chat’s key is "self", a handle or a group’s id. */
export function tabOfChat(chat: string): string {
  if (chat === 'self') return chat
  const group = `group:${chat}`
  return tabThing(group) ? group : `friend:${chat}`
}

export function chatOf(thing: TabThing): string | undefined {
  if (thing.kind === 'self') return 'self'
  if (thing.kind === 'group') return thing.id
  return thing.kind === 'friend' ? thing.handle : undefined
}
