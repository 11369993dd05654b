import type { Group, TessaryView } from '../views.ts'
import { nameOf } from './talks.ts'

export interface Who {
  name: string
  pic?: string
}

/** Gives whom a handle in a chat is of: a friend, somebody of its group, or the person. */
export function whoIn(view: TessaryView, group?: Group): (handle: string) => Who {
  const people = new Map<string, Who>()
  const add = (person: { handle: string; name?: string; pic?: string }) =>
    people.set(person.handle, { name: nameOf(person), pic: person.pic })
  for (const member of group?.members ?? []) add(member)
  for (const friend of view.friends) add(friend)
  if (view.handle !== null) people.set(view.handle, { name: 'You' })
  return (handle) => people.get(handle) ?? { name: nameOf({ handle }) }
}
