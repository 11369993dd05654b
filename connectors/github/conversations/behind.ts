import { present, TessaryError } from '#packages/contracts'
import { client } from '../client/index.ts'
import type { Behind, GitHubPerson } from '../client/kept.ts'
import type { GitHubIssue, GitHubPull } from '../client/types.ts'
import { peopleOf, personOf } from './person.ts'
import { conversationOf, whatOf } from './thread.ts'

/** Milliseconds between two questions of one account. */
export const GITHUB_PACE = 1_000

const MINUTE = 60_000

/** The conversations of which it is remembered who is behind them. */
const REMEMBERED = 2_000

/**
 * Who is behind a conversation, asked once. `path` is its issue’s or pull request’s; only the
 * latter names reviewers. Undefined when GitHub can’t say. A strict question fails when there is no
 * answer, any other only when GitHub asks to slow down.
 */
export async function askBehind(
  thread: string,
  path: string,
  { strict = false } = {},
): Promise<Behind | undefined> {
  const memory = client.kept()
  const behindIt = () => {
    const behind = memory.behind.get(thread)
    return behind?.asked ? behind : undefined
  }
  if (behindIt()) return behindIt()

  // Each takes the next free moment before it waits, so that two who ask at once stay apart.
  const now = client.now()
  // After the clock was set back, the last moment may lie hours ahead.
  const last = memory.paced > now + MINUTE ? now : memory.paced
  const at = Math.max(now, last + GITHUB_PACE)
  memory.paced = at
  if (at > now) await client.sleep(at - now)
  // Someone else may have asked meanwhile.
  if (behindIt()) return behindIt()

  const conversation = conversationOf(thread)
  try {
    const answered = await client.call<(GitHubIssue & GitHubPull) | undefined>(path, {
      what: conversation ? whatOf(conversation) : 'That',
    })
    return remember(thread, { ...behindOf(answered ?? {}), asked: true })
  } catch (error) {
    const status = error instanceof TessaryError ? error.status : undefined
    if (status === 404) {
      const { author } = memory.behind.get(thread) ?? {}
      remember(thread, present({ author, reviewers: [], assignees: [], asked: true }))
      return undefined
    }
    if (strict || status === 429) throw error
    return undefined
  } finally {
    memory.paced = Math.max(memory.paced, client.now())
  }
}

/** What GitHub says in passing of a conversation’s author saves a question later. */
export function rememberAuthor(thread: string, author: GitHubPerson | undefined): void {
  const behind = client.kept().behind.get(thread)
  if (!author || behind?.author) return
  remember(thread, { reviewers: [], assignees: [], ...behind, author })
}

export function knownAuthor(thread: string): GitHubPerson | undefined {
  return client.kept().behind.get(thread)?.author
}

function remember(thread: string, behind: Behind): Behind {
  const remembered = client.kept().behind
  remembered.delete(thread)
  remembered.set(thread, behind)
  for (const oldest of remembered.keys()) {
    if (remembered.size <= REMEMBERED) break
    remembered.delete(oldest)
  }
  return behind
}

function behindOf(answered: GitHubIssue & GitHubPull): Behind {
  const { user, assignee, assignees, requested_reviewers: reviewers } = answered
  const { merged_by: merger, closed_by: closer } = answered
  return present({
    author: personOf(user),
    reviewers: peopleOf(reviewers),
    assignees: peopleOf(assignees?.length ? assignees : [assignee]),
    closer: personOf(merger ?? closer),
    over: overOf(answered),
  })
}

function overOf({ merged, merged_at: mergedAt, state }: GitHubPull): Behind['over'] {
  if (merged || mergedAt) return 'merged'
  return state === 'closed' ? 'closed' : undefined
}
