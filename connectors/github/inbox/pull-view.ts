import { present, took } from '#packages/contracts'
import { patchDiffs } from '#packages/diffs'
import type { InboxView } from '#packages/engine'
import type { GitHubCheck, GitHubFile } from '../client/types.ts'
import type { PullDetail } from '../conversations/detail.ts'
import { isLogin } from '../conversations/person.ts'
import { pullState } from '../conversations/state.ts'
import { mergesOf } from '../repos/merges.ts'
import { checkState } from './check-state.ts'
import { commonParts } from './common-parts.ts'
import { pressesOf } from './presses.ts'
import { reviewState, reviewsOf } from './reviews.ts'
import { type Drawing, whoOf } from './who.ts'

export function pullView(detail: PullDetail, drawing: Drawing): InboxView {
  const { subject, timeline, checks, files, repository } = detail
  const state = pullState(subject)
  const common = commonParts(detail, drawing)
  const reviews = reviewsOf(subject, timeline)
  return present({
    ...common,
    state,
    base: subject.base?.ref,
    head: subject.head?.ref,
    commits: subject.commits,
    reviewers: reviews.map((review) => ({
      ...whoOf(review.user, drawing),
      state: reviewState(review.state),
    })),
    checks: checks?.map(checkRow),
    files: files?.map(fileRow),
    presses: pressesOf(detail, {
      state,
      own: isLogin(subject.user?.login, drawing.me),
      choices: common.choices !== undefined,
    }),
    merges: repository ? mergesOf(repository) : undefined,
  })
}

function checkRow(check: GitHubCheck) {
  const { name, started_at: started, completed_at: completed, output } = check
  const seconds = (Date.parse(completed ?? '') - Date.parse(started ?? '')) / 1000
  return present({
    name,
    state: checkState(check),
    took: Number.isNaN(seconds) ? undefined : took(seconds),
    said: output?.title || undefined,
  })
}

const FILE_STATUS = new Map([
  ['added', 'added'],
  ['removed', 'removed'],
  ['renamed', 'renamed'],
  ['copied', 'copied'],
])

const DIFF_KINDS = new Map([
  ['added', 'new'],
  ['removed', 'deleted'],
])

function fileRow({ filename: path, status = '', additions, deletions, patch }: GitHubFile) {
  const [added, removed] = [additions ?? 0, deletions ?? 0]
  // A line break in a name would end the head early, and hide what the file changes.
  const name = path.replace(/[\r\n]/g, ' ')
  const [diff] = patch ? patchDiffs(`--- a/${name}\n+++ b/${name}\n${patch}`) : []
  const kind = DIFF_KINDS.get(status) ?? 'changed'
  return present({
    path,
    status: FILE_STATUS.get(status) ?? 'changed',
    added,
    removed,
    diff: diff && { ...diff, path, kind, added, removed },
  })
}
