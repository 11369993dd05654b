import { present, withoutTurns } from '#packages/contracts'
import { marksOf, type ReactionGroup } from '#packages/contracts/tessary-crypto.ts'
import { deviceOf, personOf } from '../../device/records.ts'
import { friendsOf } from '../../friends/records.ts'
import type { KeptMessage } from '../../types/chats.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { GroupFile } from '../../types/groups.ts'
import { signerNames } from '../../view/signed.ts'
import { bytesCame } from '../coming/waits.ts'
import { isHere, isWhole } from '../sending/files-here.ts'

interface ShownIn {
  chat: string
  group?: GroupFile
  /** By message. */
  reactions: ReadonlyMap<string, ReactionGroup[]>
}

/** Gives how each message of a chat is shown. */
export function messageViews(n: FeatureState, { chat, group, reactions }: ShownIn) {
  const me = personOf(n)?.handle ?? ''
  const device = deviceOf(n)?.id
  const friends = new Map(friendsOf(n).map((friend) => [friend.handle, friend]))
  const clash = new Map(Object.entries(group?.clash ?? {}))
  const ownName = signerNames(n)
  const personName = (handle: string) => friends.get(handle)?.name ?? `@${handle}`

  return (message: KeptMessage) => {
    const { rec, read } = message
    const { id, at, words, from, reply, notice } = rec
    const mine = from === me
    const isOwn = rec.device === device
    const devices = friends.get(from)?.devices ?? {}
    return present({
      id,
      at,
      words,
      from,
      mine,
      here: isOwn,
      device: {
        id: rec.device,
        name: mine ? ownName(rec.device) : (devices[rec.device]?.name ?? ''),
      },
      read: isOwn || read !== undefined,
      marks: isOwn ? marksView(message) : undefined,
      doubt: clash.get(from)?.by,
      files: rec.files?.map(({ name, type, size }, index) => {
        const isGot = isWhole(n, rec) || isHere(n, id, index)
        const got = isGot ? size : bytesCame(n, id, index)
        return { n: index, name: withoutTurns(name), type, size, got }
      }),
      reply: reply && { id: reply.id, from: reply.from, words: reply.words },
      reactions: reactions.get(id),
      notice,
    })
  }

  function marksView({ to = {}, owed = [] }: KeptMessage) {
    const self = chat === 'self'
    const marks = marksOf({ to, self, me, owed, off: (id) => n.off.has(id) })
    if (!marks) return undefined
    const rows = marks.rows.map((row) => {
      return { ...row, name: self ? ownName(row.id) : personName(row.id) }
    })
    return { look: marks.look, rows }
  }
}
