import { badInput } from '#packages/contracts'
import { pullPath, whatOf } from '../conversations/thread.ts'
import { repoOf } from '../repos/page.ts'
import { pressCall } from './press-call.ts'

export interface NewReview {
  repo: string
  number: number
  as: 'approve' | 'changes' | 'comment'
  text?: string | undefined
}

const KINDS = {
  approve: { event: 'APPROVE', doing: 'approve it', press: 'Approve', done: 'Approved' },
  changes: {
    ...{ event: 'REQUEST_CHANGES', doing: 'ask for changes', press: 'Ask for changes' },
    done: 'Asked for changes on',
  },
  comment: { event: 'COMMENT', doing: 'take the review', press: 'Review', done: 'Reviewed' },
}

/** Reviews a pull request. */
export async function addReview({ repo, number, as, text = '' }: NewReview) {
  const pull = { repo: repoOf(repo), number }
  const what = whatOf(pull)
  const { event, done, ...words } = KINDS[as]
  const body = text.trim()
  // GitHub takes only an approval without words.
  if (!body && as !== 'approve') throw badInput('Say what should change, or what you think of it.')
  const { html_url: link } = await pressCall<{ html_url?: string }>(
    `${pullPath(pull)}/reviews`,
    { method: 'POST', body: { event, ...(body && { body }) }, what },
    { ...words, needs: 'Pull requests' },
  )
  return { summary: `${done} ${what}`, data: { number, as, link } }
}
