import { changed } from '../../state/changed.ts'
import { lab } from '../../state/lab.ts'
import type { PlaySession } from '../../types/play.ts'

/** Tells the windows to read the card again. */
export function announce({ key }: Pick<PlaySession, 'key'>): void {
  changed('play', key, true)
}

/** The same without the wait in which events are gathered: somebody waits for an answer. */
export function announceNow(session: Pick<PlaySession, 'key'>): void {
  announce(session)
  lab().e.events.flush()
}
