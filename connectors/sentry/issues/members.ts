import { TessaryError } from '#packages/contracts'
import { client } from '../client/index.ts'
import type { SentryMember } from '../client/types.ts'

export interface Members {
  /** The organization’s. */
  members: SentryMember[] | null
  /** The token may not read them. */
  refused?: true
}

/** Whom issues can be assigned to. Whatever needs them is shown without them too. */
export async function membersOf(org: string): Promise<Members> {
  try {
    const path = `organizations/${org}/members/`
    const members = await client.get<unknown>(path, 'your organization’s members')
    return { members: Array.isArray(members) ? (members as SentryMember[]) : null }
  } catch (error) {
    const isRefused = error instanceof TessaryError && error.status === 403
    return { members: null, ...(isRefused && { refused: true }) }
  }
}
