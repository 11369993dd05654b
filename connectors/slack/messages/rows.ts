import { present } from '#packages/contracts'
import type { SlackMessage } from '../client/types.ts'
import { filesOf } from './attachments.ts'
import { msOf } from './place-in.ts'
import type { Telling } from './telling.ts'

const TEXT_MOST = 1_500

/** A message as functions list it. */
export function messageRow(message: SlackMessage, telling: Telling) {
  const files = filesOf(message)
  return present({
    who: telling.who(message),
    by: telling.by(message),
    text: clip(telling.text(message)),
    at: msOf(message.ts),
    files: files.length ? files : undefined,
  })
}

export function clip(text: string): string {
  return text.length > TEXT_MOST ? `${text.slice(0, TEXT_MOST)}…` : text
}
