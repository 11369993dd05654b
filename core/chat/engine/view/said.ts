import type { ChatEntry, ChatEntryOf } from '#packages/agent'
import { present } from '#packages/contracts'
import type { SentFiles } from './attached.ts'
import type { Building, ChatItem } from './types.ts'

/** What started an exchange, then the notes that were left in it. */
export async function openingItems(building: Building, files: SentFiles): Promise<ChatItem[]> {
  const [first, ...later] = building.entries
  const notes = later.flatMap(noted)
  if (first?.kind === 'user') return [await saidItem(building, first, files), ...notes]
  if (first?.kind !== 'wake' || building.under !== undefined) return notes
  const { shown = '', text = '' } = first
  const state = /failed/i.test(shown) ? 'failed' : 'done'
  const app = building.waker?.app ?? 'chat'
  return [{ kind: 'note', step: { text: shown || text, state, app } }, ...notes]
}

/** A message of the person, with what they sent with it. */
export async function saidItem(
  { n, entries, opening: { chat } }: Building,
  entry: ChatEntryOf<'user'>,
  files: SentFiles,
): Promise<ChatItem> {
  const { steer } = entry
  const opens = n === 1 && entry === entries[0]
  return {
    kind: 'me',
    text: entry.shown ?? entry.text ?? '',
    at: entry.at,
    ...(await files.sentWith(chat.id, entry)),
    refs: opens ? chat.refs : undefined,
    about: opens ? chat.about : undefined,
    steer: steer && present({ step: steer.step, next: steer.next }),
  }
}

function noted(entry: ChatEntry): ChatItem[] {
  if (entry.kind === 'note') {
    const { text, shown } = entry
    if (text?.startsWith('Answered ')) {
      return [{ kind: 'note', step: { text, state: 'done', app: 'chat' } }]
    }
    return shown ? [{ kind: 'note', step: { text: shown, state: 'done', logo: 'files' } }] : []
  }
  if (entry.kind !== 'summary' || !entry.through || !entry.text) return []
  const { turns = 0, part, text: summary } = entry
  return [{ kind: 'folded', turns, part, summary }]
}
