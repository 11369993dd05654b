import { client } from '../client/index.ts'
import type { GitHubPerson } from '../client/kept.ts'
import { personOf } from '../conversations/person.ts'

/** Who the account is; undefined when GitHub names nobody. */
export async function ownPerson(): Promise<GitHubPerson | undefined> {
  const user = await client.user()
  const person = personOf(user)
  return person && { ...person, name: user.name || person.name }
}
