import type { GitHubEvent } from '../client/types.ts'
import { isLogin } from '../conversations/person.ts'

/** What happened, to follow the name of who did it; undefined for what says nothing to people. */
export function eventWords(happened: GitHubEvent, me: string): string | undefined {
  const { event, actor, assignee, label, requested_reviewer: reviewer } = happened
  switch (event) {
    case 'labeled':
      return `added the ${label?.name} label`
    case 'unlabeled':
      return `removed the ${label?.name} label`
    case 'assigned':
      if (isLogin(assignee?.login, actor?.login)) return 'self-assigned this'
      return `assigned ${nameOf(assignee?.login, me)}`
    case 'unassigned':
      return `unassigned ${nameOf(assignee?.login, me)}`
    case 'review_requested':
      if (isLogin(reviewer?.login, me)) return 'asked for your review'
      return `asked ${reviewer?.login ?? happened.requested_team?.name ?? 'someone'} for a review`
    case 'merged':
      return 'merged commit'
    case 'closed':
      return 'closed this'
    case 'reopened':
      return 'reopened this'
    case 'cross-referenced': {
      const { number, title = '' } = happened.source?.issue ?? {}
      return number ? `mentioned this in #${number} ${title}`.trim() : undefined
    }
    case 'ready_for_review':
      return 'marked this ready for review'
    case 'convert_to_draft':
      return 'marked this as a draft'
    case 'renamed':
      return `changed the title from ${happened.rename?.from ?? ''}`.trim()
    case 'head_ref_force_pushed':
      return 'force-pushed the branch'
    default:
      return undefined
  }
}

function nameOf(login: string | undefined, me: string) {
  return isLogin(login, me) ? 'you' : (login ?? 'someone')
}
