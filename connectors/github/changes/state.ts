/*
 * Sends one PATCH to the issue address, which serves pull requests too, and gives back a summary
 * with the link from the answer. The wanted state picks all wording, of the request and of the
 * result alike.
 */
import type { GitHubIssue } from '../client/types.ts'
import { issuePath, whatOf } from '../conversations/thread.ts'
import { repoOf } from '../repos/page.ts'
import { pressCall } from './press-call.ts'

/** Closes or reopens an issue or pull request. */
export async function changeState({
  repo,
  number,
  state,
}: {
  repo: string
  number: number
  state: 'open' | 'closed'
}) {
  const issue = { repo: repoOf(repo), number }
  const what = whatOf(issue)
  const isClose = state === 'closed'
  const words = {
    doing: isClose ? 'close it' : 'reopen it',
    needs: 'Issues and Pull requests',
    press: isClose ? 'Close' : 'Reopen',
  }
  // `what` lets a failure name the thing, such as "#7 in acme/web".
  const options = { method: 'PATCH', body: { state }, what }
  const { html_url: link } = await pressCall<GitHubIssue>(issuePath(issue), options, words)
  return { summary: `${isClose ? 'Closed' : 'Reopened'} ${what}`, data: { number, state, link } }
}
