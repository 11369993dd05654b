import { badInput } from '#packages/contracts'
import type { GitHubIssue } from '../client/types.ts'
import { isLogin } from '../conversations/person.ts'
import { issuePath, whatOf } from '../conversations/thread.ts'
import { repoOf } from '../repos/page.ts'
import type { ListChange } from './labels.ts'
import { pressCall } from './press-call.ts'

const WORDS = {
  doing: 'change who is assigned',
  needs: 'Issues and Pull requests',
  press: 'Assign',
}

/** Assigns people to an issue or pull request, then takes others off. */
export async function changeAssignees({ repo: named, number, ...logins }: ListChange) {
  const [add, remove] = [loginsOf(logins.add), loginsOf(logins.remove)]
  if (add.length + remove.length === 0) {
    throw badInput('Who? Name a login to assign or take off.')
  }
  const issue = { repo: repoOf(named), number }
  const what = whatOf(issue)
  const change = (method: string, assignees: string[]) =>
    pressCall<GitHubIssue>(
      `${issuePath(issue)}/assignees`,
      { method, body: { assignees }, what },
      WORDS,
    )

  let changed: GitHubIssue = {}
  if (add.length > 0) changed = await change('POST', add)
  if (remove.length > 0) changed = await change('DELETE', remove)
  const assignees = (changed.assignees ?? []).flatMap(({ login }) => login ?? [])

  // GitHub leaves out whom it can’t assign, and calls that a success.
  const unassigned = add.filter((login) => !assignees.some((other) => isLogin(other, login)))
  if (unassigned.length > 0) {
    const whose = unassigned.length > 1 ? 'those logins' : 'that login'
    throw badInput(
      `GitHub didn’t assign ${unassigned.join(', ')}: ${whose} can’t be assigned in ${issue.repo}. Pick someone with access to it.`,
    )
  }
  return {
    summary: `${what} is assigned to ${assignees.join(', ') || 'nobody now'}`,
    data: { assignees },
  }
}

function loginsOf(names: string[]) {
  return names.map((name) => name.trim().replace(/^@/, '')).filter(Boolean)
}
