import { onlyOnce } from '#packages/engine'
import type { GitHubComment } from '../client/types.ts'
import { issuePath, whatOf } from '../conversations/thread.ts'
import { repoOf } from '../repos/page.ts'
import { LOOK_FIRST, pressCall } from './press-call.ts'

const WORDS = { doing: 'take the comment', needs: 'Issues and Pull requests', press: 'Comment' }

export async function comment({
  repo,
  number,
  text,
}: {
  repo: string
  number: number
  text: string
}) {
  const issue = { repo: repoOf(repo), number }
  const what = whatOf(issue)
  const options = { method: 'POST', body: { body: text }, what }
  const posted = await onlyOnce(
    LOOK_FIRST,
    pressCall<GitHubComment>(`${issuePath(issue)}/comments`, options, WORDS),
  )
  return { summary: `Commented on ${what}`, data: { id: posted.id, link: posted.html_url } }
}
