import { present } from '#packages/contracts'
import type { MessagePerson, ReaderMembers } from '#packages/engine'
import { client } from '../client/index.ts'
import type { Paged, SlackUser } from '../client/types.ts'
import { noteUser, userOf } from './known.ts'

export type UsersPage = Paged & { members?: SlackUser[] }

const MEMBERS_PAGE = 200
export const SLACKBOT = 'USLACKBOT'

/** One page of the workspace’s people, also those who left: their old messages are still theirs. */
export async function members(cursor: string | null): Promise<ReaderMembers> {
  const page = await client.call<UsersPage>('users.list', {
    limit: MEMBERS_PAGE,
    cursor: cursor ?? undefined,
  })
  const { known } = await client.kept()
  const people = (page.members ?? []).filter((user) => {
    return isMemberId(user.id) && !user.is_bot && user.id !== SLACKBOT
  })
  return {
    members: people.map((user) => {
      if (!known.has(user.id)) noteUser(known, user)
      const { handle, pic } = known.get(user.id) ?? {}
      return present({ id: user.id, names: namesOf(user), handle, pic })
    }),
    next: page.response_metadata?.next_cursor || null,
  }
}

/** All that messages may call someone, each once. */
export function namesOf({ real_name: realName, profile }: SlackUser): string[] {
  const names = [realName, profile?.real_name, profile?.display_name]
  return [...new Set(names.map((name) => name?.trim() ?? '').filter(Boolean))]
}

export async function person(id: string): Promise<MessagePerson | null> {
  if (!(await userOf(id))) return null
  const { name = id, handle, pic } = (await client.kept()).known.get(id) ?? {}
  return present({ name, handle, pic })
}

/** Whose account it is. */
export async function owner(): Promise<(MessagePerson & { id: string }) | null> {
  const { user_id: id = '', user } = await client.me()
  if (!isMemberId(id)) return null
  const { known } = await client.kept()
  if (!known.has(id)) await userOf(id)
  const { name = id, pic } = known.get(id) ?? {}
  return present({ id, name, handle: user ? `@${user}` : undefined, pic })
}

function isMemberId(id: string) {
  return /^[UW][A-Z0-9]+$/.test(id)
}
