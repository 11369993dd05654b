import { present } from '#packages/contracts'
import type { ViewItem, ViewStore } from '#packages/engine'
import type { GitHubUser } from '../client/types.ts'
import { isLogin } from '../conversations/person.ts'

/** A person as the view shows them. */
export interface Who {
  /** The login. */
  name: string
  /** Their picture’s address. */
  pic?: string
  you?: true
}

/** What a view is drawn with: the store, and the person’s login. */
export interface Drawing {
  store: ViewStore
  me: string
}

export function whoOf(user: GitHubUser | null | undefined, { store, me }: Drawing): Who {
  const name = user?.login ?? 'someone'
  const pic = store.face(user?.login)
  return present({ name, pic, you: isLogin(user?.login, me) || undefined }) as Who
}

/** The sender of a kept message. */
export function keptWho({ from, mine }: ViewItem): Who {
  const name = from.handle?.replace(/^@/, '') || from.name
  return present({ name, pic: from.pic, you: mine }) as Who
}
