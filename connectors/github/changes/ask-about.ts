import { present, type Settlement } from '#packages/contracts'
import { type Conversation, whatOf } from '../conversations/thread.ts'
import { repoOf } from '../repos/page.ts'

/**
 * What the person reads before someone else changes an issue or pull request for them: which one it
 * really is, whatever link named it. `card`: all that the change carries beside its text.
 */
export function askAbout({ repo, number }: Conversation, doing: string, card?: object): Settlement {
  const what = whatOf({ repo: repoOf(repo), number })
  return present<Settlement>({ title: `${doing} ${what}?`, to: what, card })
}
