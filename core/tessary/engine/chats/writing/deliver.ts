import type { Delivery, MessageRecord } from '#packages/contracts/tessary-crypto.ts'
import { changed } from '../../device/told.ts'
import { howMany } from '../../how-many.ts'
import { reconcile } from '../../link/reconcile.ts'
import type { GoingFile } from '../../phones/going.ts'
import { fileKey } from '../../phones/take-part.ts'
import type { KeptMessage } from '../../types/chats.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { saveChatNow } from '../kept/save-chat.ts'
import { sendToAll } from '../sending/copies.ts'
import { removeFiles } from '../sending/files-here.ts'
import type { Audience } from './audience.ts'

/** Keeps what was written here and sends it to all devices that it is for; says how many. */
export function deliver(
  n: FeatureState,
  chat: string,
  rec: MessageRecord,
  { copies }: Audience,
  files: readonly GoingFile[] = [],
): string {
  const now = n.sw.now()
  const to = Object.fromEntries(
    copies.map(({ device, who }): [string, Delivery] => {
      return [device.id, { who, state: 'going', at: now }]
    }),
  )
  const owed = Object.keys(to)
  keepWritten(n, chat, { rec, got: now, read: now, to, owed }, files)
  sendToAll(n, owed, rec.id)
  reconcile(n)
  changed(n)
  return howMany(owed.length, 'device')
}

function keepWritten(
  n: FeatureState,
  chat: string,
  message: KeptMessage,
  files: readonly GoingFile[],
) {
  const { id } = message.rec
  try {
    for (const [index, { bytes }] of files.entries()) {
      n.h.files.own().writeBytes(fileKey(id, index), bytes)
    }
    saveChatNow(n, chat, { add: [message] })
  } catch (error) {
    removeFiles(n, id)
    throw error
  }
}
