import { TessaryError } from '#packages/contracts'
import { client } from '../client/index.ts'
import { API, queried } from '../client/requests.ts'
import type { GitHubComment, GitHubNotification } from '../client/types.ts'
import { issuePath, pullPath } from '../conversations/thread.ts'
import { EVENTS, reasonText } from '../notifications/reasons.ts'
import {
  commentItem,
  type FoundItem,
  type ItemPage,
  type Place,
  placeOf,
  withStory,
} from './items.ts'

/** Of notifications, found conversations and comments; more than 50 notifications GitHub never gives. */
export const GITHUB_PAGE = 50

/**
 * One page of the notifications after `since`: the newest comment of each, or the notification
 * itself when it is about something else. Undefined when the account can’t read notifications, as
 * with a fine-grained token; a strict read fails then.
 */
export async function notificationItems(
  since: number,
  page: number,
  me: string,
  { strict = false } = {},
): Promise<ItemPage | undefined> {
  const path = queried('notifications', {
    all: true,
    since: new Date(since).toISOString(),
    per_page: GITHUB_PAGE,
    page: page > 1 ? page : undefined,
  })
  let notifications: GitHubNotification[]
  try {
    notifications = await client.call(path, { what: 'Your notifications' })
  } catch (error) {
    const isClosed = error instanceof TessaryError && [403, 404].includes(error.status)
    if (isClosed && !strict) return undefined
    throw error
  }
  const found: FoundItem[] = []
  for (const notification of notifications) {
    const item = await itemOf(notification, since, me)
    if (item) found.push(item)
  }
  return { found, more: notifications.length >= GITHUB_PAGE }
}

async function itemOf(
  notification: GitHubNotification,
  since: number,
  me: string,
): Promise<FoundItem | undefined> {
  const { id, reason, updated_at: updated = '', subject = {} } = notification
  const at = Date.parse(updated)
  if (!(at > since)) return undefined
  const { place, link, path } = subjectOf(notification)

  const comment = await latestComment(subject.latest_comment_url)
  if (comment && Date.parse(comment.created_at ?? '') > since) {
    const item = commentItem(comment, place, { me })
    return path && item.people ? { item, asks: {} } : { item }
  }
  if (comment && !EVENTS.has(reason ?? '')) return undefined

  const item = withStory({
    id: `notification:${id}@${updated}`,
    ...place,
    from: { name: 'GitHub' },
    text: reasonText(reason),
    at,
    link,
    kind: reason === 'mention' || reason === 'team_mention' ? 'mention' : 'message',
  })
  return path ? { item, asks: { path, reason } } : { item }
}

/** What a notification is about; only an issue or pull request has a path to ask. */
function subjectOf({ repository = {}, subject = {} }: GitHubNotification): {
  place: Place
  link: string | undefined
  path?: string
} {
  const { full_name: repo = '', html_url: home } = repository
  const { title = '', url } = subject
  const [, kind, digits] = /\/repos\/[^/]+\/[^/]+\/(issues|pulls)\/(\d+)$/.exec(url ?? '') ?? []
  if (!kind) return { place: { thread: repo, place: repo, subject: title }, link: home }

  const conversation = { repo, number: Number(digits) }
  const isPull = kind === 'pulls'
  return {
    place: placeOf(conversation, title),
    link: `https://github.com/${repo}/${isPull ? 'pull' : 'issues'}/${digits}`,
    path: isPull ? pullPath(conversation) : issuePath(conversation),
  }
}

/**
 * Undefined when there is none, and when it can’t be read: the notification still says something.
 * When GitHub asks to slow down, the next look can read it.
 */
async function latestComment(url: string | null | undefined): Promise<GitHubComment | undefined> {
  if (!url?.startsWith(`${API}/`) || !/\/comments\/\d+$/.test(url)) return undefined
  const path = url.slice(API.length + 1)
  try {
    return await client.call<GitHubComment>(path, { what: 'That comment' })
  } catch (error) {
    if (error instanceof TessaryError && error.status === 429) throw error
    return undefined
  }
}
