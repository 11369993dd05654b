import { badInput } from '#packages/contracts'
import { segment } from '../client/requests.ts'
import type { GitHubLabel } from '../client/types.ts'
import { issuePath, whatOf } from '../conversations/thread.ts'
import { labelNames } from '../issues/rows.ts'
import { repoOf } from '../repos/page.ts'
import { pressCall } from './press-call.ts'

const WORDS = {
  doing: 'change its labels',
  needs: 'Issues and Pull requests',
  press: 'Label',
}

export interface ListChange {
  repo: string
  number: number
  add: string[]
  remove: string[]
}

/** Puts labels on an issue or pull request, then takes others off. */
export async function changeLabels({ repo: named, number, add, remove }: ListChange) {
  if (add.length + remove.length === 0) {
    throw badInput('Which label? Name one to put on or take off.')
  }
  const issue = { repo: repoOf(named), number }
  const what = whatOf(issue)
  const path = `${issuePath(issue)}/labels`
  // Before anything is sent: a name that can’t be taken off must not leave the change half done.
  const paths = remove.map((label) => ({ label, path: `${path}/${segment(label)}` }))

  let labels: GitHubLabel[] = []
  if (add.length > 0) {
    labels = await pressCall(path, { method: 'POST', body: { labels: add }, what }, WORDS)
  }
  for (const { label, path } of paths) {
    const options = { method: 'DELETE', what: `The label ${label} on #${number}` }
    labels = await pressCall(path, options, WORDS)
  }
  const names = labelNames(labels)
  return {
    summary: `${what} is labelled ${names.join(', ') || 'nothing now'}`,
    data: { labels: names },
  }
}
