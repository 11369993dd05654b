import { Message } from '#packages/parts/src/message/index.ts'
import { when } from '#packages/ui'
import type { Entry } from '../inbox/entries.ts'

const REVIEWED: Record<string, string> = {
  approved: 'approved it',
  changes: 'asks for changes',
  commented: 'reviewed it',
}

/** What was said and done, the oldest first. */
export function Entries({ entries }: { entries: readonly Entry[] }) {
  return entries.map((entry) =>
    entry.kind === 'event' || !entry.text ? (
      <Happening key={entry.id} entry={entry} />
    ) : (
      <Message
        key={entry.id}
        message={{ ...entry, text: entry.text }}
        note={entry.kind === 'review' ? REVIEWED[entry.state ?? ''] : undefined}
      />
    ),
  )
}

function Happening({ entry }: { entry: Entry }) {
  const { who, words, state = '', sha, at, fresh } = entry
  return (
    <p className={fresh ? 'github-event fresh' : 'github-event'}>
      <b>{who.you ? 'You' : who.name}</b> {words ?? REVIEWED[state] ?? state}
      {sha && <code>{sha}</code>}
      <time dateTime={new Date(at).toISOString()}>{when(at)}</time>
    </p>
  )
}
