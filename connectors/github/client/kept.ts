import type { MessagePerson } from '#packages/engine'
import type { GitHubUser } from './types.ts'

/** Who is behind a numbered conversation, as its issue or pull request says it. */
export interface Behind {
  author?: GitHubPerson
  reviewers: GitHubPerson[]
  assignees: GitHubPerson[]
  /** Who merged or closed it. */
  closer?: GitHubPerson
  over?: 'merged' | 'closed'
  /** GitHub was asked, whatever it said. */
  asked?: true
}

export type GitHubPerson = MessagePerson & { id: string }

/**
 * What is remembered of an account while the engine runs. Accounts are named by their login, so it
 * never becomes someone else’s.
 */
export interface Kept {
  user?: GitHubUser
  /** The person’s login. */
  me?: string
  /** By thread, the one used last at the end. */
  behind: Map<string, Behind>
  /** When a conversation was last asked about, in milliseconds. */
  paced: number
}
