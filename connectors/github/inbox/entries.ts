import { present } from '#packages/contracts'
import type { ViewItem, ViewStore } from '#packages/engine'
import type { GitHubEvent } from '../client/types.ts'
import { GITHUB_DETAIL_PAGE } from '../conversations/detail.ts'
import { eventWords } from './event-words.ts'
import { freshness } from './freshness.ts'
import { reviewState } from './reviews.ts'
import { type Drawing, keptWho, type Who, whoOf } from './who.ts'

/** One thing said or done in a conversation. */
export interface Entry {
  id: string
  kind: 'comment' | 'review' | 'event'
  who: Who
  at: number
  text?: string
  /** Of a review. */
  state?: string
  /** What happened, to follow the name. */
  words?: string
  /** The commit’s, in short. */
  sha?: string
  fresh?: true
}

/**
 * The conversation, the oldest first: as GitHub tells it, and where that is cut off after its first
 * page, the later comments that the Inbox kept.
 */
export function entriesOf(timeline: GitHubEvent[], drawing: Drawing): Entry[] {
  const entries = entriesTold(timeline, drawing)
  if (timeline.length < GITHUB_DETAIL_PAGE) return entries
  const end = entries.at(-1)?.at ?? 0
  const ids = new Set(entries.map(({ id }) => id))
  const later = keptEntries(drawing.store).filter(
    ({ id, kind, at }) => kind === 'comment' && at >= end && !ids.has(id),
  )
  return [...entries, ...later]
}

function entriesTold(timeline: GitHubEvent[], drawing: Drawing): Entry[] {
  const isFresh = freshness(drawing.store)
  const entries: Entry[] = []
  /** How many commits the last entry stands for. */
  let pushed = 0
  for (const happened of timeline) {
    const entry = entryOf(happened, drawing)
    if (!entry) continue
    const isCommit = happened.event === 'committed'
    const last = entries.at(-1)
    const joins = isCommit && pushed > 0 && last?.who.name === entry.who.name
    pushed = isCommit ? (joins ? pushed + 1 : 1) : 0

    const fresh = isFresh(entry.id, entry.at, entry.who.you)
    if (joins && last) {
      const { at, sha } = entry
      const words = `pushed ${pushed} commits`
      entries[entries.length - 1] = present({ ...last, words, at, sha, fresh }) as Entry
    } else {
      entries.push(present({ ...entry, fresh }) as Entry)
    }
  }
  return entries
}

function entryOf(happened: GitHubEvent, drawing: Drawing): Entry | undefined {
  const { event, id, user, actor, body, created_at: created = '', sha } = happened
  if (event === 'commented') {
    const who = whoOf(user ?? actor, drawing)
    return { id: `comment:${id}`, kind: 'comment', who, at: Date.parse(created), text: body ?? '' }
  }
  if (event === 'reviewed') {
    const state = reviewState(happened.state)
    if (state === 'commented' && !body) return undefined
    const at = Date.parse(happened.submitted_at ?? created)
    const review = { id: `review:${id}`, kind: 'review', who: whoOf(user, drawing), at, state }
    return present({ ...review, text: body || undefined }) as Entry
  }
  if (event === 'committed') {
    const { author, committer } = happened
    const at = Date.parse(committer?.date ?? author?.date ?? '')
    const who = { name: author?.name || 'someone' }
    return happening(`commit:${sha}`, who, at, 'pushed 1 commit', sha)
  }
  const words = eventWords(happened, drawing.me)
  if (!words) return undefined
  const key = `event:${id ?? `${event}@${created}`}`
  const commit = event === 'merged' ? happened.commit_id : undefined
  return happening(key, whoOf(actor, drawing), Date.parse(created), words, commit)
}

function happening(id: string, who: Who, at: number, words: string, sha?: string | null): Entry {
  return present({ id, kind: 'event', who, at, words, sha: sha?.slice(0, 7) }) as Entry
}

/** The same from what the Inbox kept, without the conversation’s own first words. */
export function keptEntries({ story }: ViewStore): Entry[] {
  const [first, ...rest] = story
  return (first && isOpening(first) ? rest : story).map((item) => {
    const { id, at, text, fresh } = item
    const isComment = id.startsWith('comment:')
    return present({
      id,
      kind: isComment ? 'comment' : 'event',
      who: keptWho(item),
      at,
      ...(isComment ? { text } : { words: text }),
      fresh,
    }) as Entry
  })
}

/** An issue’s or pull request’s own first words. */
export function isOpening({ id }: Pick<ViewItem, 'id'>): boolean {
  return id.startsWith('issue:')
}
