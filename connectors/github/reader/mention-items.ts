import { client } from '../client/index.ts'
import { queried } from '../client/requests.ts'
import type { GitHubComment, GitHubIssue } from '../client/types.ts'
import { GITHUB_PACE, rememberAuthor } from '../conversations/behind.ts'
import { isLogin, mentions, personOf } from '../conversations/person.ts'
import { type Conversation, issuePath, whatOf } from '../conversations/thread.ts'
import { repoOfIssue } from '../issues/rows.ts'
import { searchBoth } from '../issues/search-issues.ts'
import { commentItem, type FoundItem, type ItemPage, issueItem, placeOf } from './items.ts'
import { GITHUB_PAGE } from './notification-items.ts'

/** One page of the issues and pull requests that mention the person, with what mentions them. */
export async function mentionItems(since: number, page: number, me: string): Promise<ItemPage> {
  if (!me) return { found: [], more: false }
  const query = `mentions:${me} updated:>=${new Date(since).toISOString()}`
  const { rows: hits, more } = await searchBoth(query, GITHUB_PAGE, page)

  const isNew = ({ created_at: at = '' }: GitHubIssue | GitHubComment) => Date.parse(at) > since
  const found: FoundItem[] = []
  for (const hit of hits) {
    const conversation = { repo: repoOfIssue(hit), number: hit.number ?? 0 }
    const place = placeOf(conversation, hit.title)
    const author = personOf(hit.user)
    rememberAuthor(place.thread, author)

    if (isNew(hit) && mentions(hit.body, me) && !isLogin(hit.user?.login, me)) {
      found.push({ item: issueItem(hit, place, 'mention') })
    }
    if (!hit.comments) continue
    for (const comment of await commentsSince(since, conversation)) {
      if (isNew(comment) && mentions(comment.body, me)) {
        found.push({ item: commentItem(comment, place, { me, author }) })
      }
    }
  }
  return { found, more }
}

/** GitHub gives the oldest first, so the newest are on the last page. */
async function commentsSince(since: number, conversation: Conversation) {
  const found: GitHubComment[] = []
  for (let page = 1; ; page++) {
    const path = queried(`${issuePath(conversation)}/comments`, {
      since: new Date(since).toISOString(),
      per_page: GITHUB_PAGE,
      page: page > 1 ? page : undefined,
    })
    const comments = await client.call<GitHubComment[]>(path, { what: whatOf(conversation) })
    found.push(...comments)
    if (comments.length < GITHUB_PAGE) return found
    await client.sleep(GITHUB_PACE)
  }
}
