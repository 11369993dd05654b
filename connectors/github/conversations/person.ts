import { present } from '#packages/contracts'
import type { GitHubPerson } from '../client/kept.ts'
import type { GitHubUser } from '../client/types.ts'

/** Someone on GitHub, known by their login; undefined for an account that was deleted. */
export function personOf(user: GitHubUser | null | undefined): GitHubPerson | undefined {
  if (!user?.login) return undefined
  const { login, avatar_url: pic } = user
  return present({ id: login, name: login, handle: `@${login}`, pic: pic || undefined })
}

export function peopleOf(users: (GitHubUser | null | undefined)[] = []): GitHubPerson[] {
  return users.flatMap((user) => personOf(user) ?? [])
}

/** Each once, where they stand first. */
export function each<Someone extends { id?: string }>(people: (Someone | undefined)[]): Someone[] {
  const ids = new Set<string | undefined>()
  return people.filter((person): person is Someone => {
    const id = person?.id?.toLowerCase()
    if (!person || ids.has(id)) return false
    ids.add(id)
    return true
  })
}

/** Logins have no case. */
export function isLogin(login: string | undefined, other: string | undefined): boolean {
  return Boolean(login) && login?.toLowerCase() === other?.toLowerCase()
}

/** Whether a text says "@" and the login, and no longer name that begins or ends so. */
export function mentions(text: string | null | undefined, login: string | undefined): boolean {
  if (!text || !login) return false
  const name = `@${login}`.toLowerCase()
  const lower = text.toLowerCase()
  const isPart = (letter: string | undefined) =>
    letter !== undefined && /[\p{L}\p{N}_-]/u.test(letter)
  for (let at = lower.indexOf(name); at >= 0; at = lower.indexOf(name, at + 1)) {
    if (!isPart(lower[at - 1]) && !isPart(lower[at + name.length])) return true
  }
  return false
}
