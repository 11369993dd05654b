import { TessaryError } from '#packages/contracts'
import type { KeptItem, ReaderItem } from '#packages/engine'
import { client } from '../client/index.ts'
import type { GitHubIssue } from '../client/types.ts'
import { rememberAuthor } from '../conversations/behind.ts'
import { isLogin, mentions, personOf } from '../conversations/person.ts'
import { conversationOf, issuePath, whatOf } from '../conversations/thread.ts'
import { issueItem, placeOf } from './items.ts'

/** The words that an issue or pull request was opened with; null when that is the item itself. */
export async function firstMessage({ id, thread }: KeptItem): Promise<ReaderItem | null> {
  const conversation = conversationOf(thread)
  if (!conversation || id === `issue:${thread}`) return null
  const issue = await issueMessage(issuePath(conversation), whatOf(conversation))
  if (!issue?.number) return null

  rememberAuthor(thread, personOf(issue.user))
  const me = (await client.user()).login
  const kind = mentions(issue.body, me) ? 'mention' : 'message'
  return {
    ...issueItem(issue, placeOf(conversation, issue.title), kind),
    ...(isLogin(issue.user?.login, me) && { mine: true }),
    story: issue.pull_request ? 'pull' : 'issue',
  }
}

async function issueMessage(path: string, what: string) {
  try {
    return await client.call<GitHubIssue | undefined>(path, { what })
  } catch (error) {
    if (error instanceof TessaryError && error.status === 404) return undefined
    throw error
  }
}
