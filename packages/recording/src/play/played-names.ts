import { isUtf8 } from 'node:buffer'
import { type SharedIds, sharedIds } from '../helper-run/shared-ids.ts'
import { IdPairs } from '../normal/id-pairs.ts'
import { replaceUuids, uuidsIn } from '../normal/ids.ts'

/** What this run calls what the recording names otherwise. */
export function playedNames() {
  const toRecorded = new Map<string, string>()
  const toPlayed = new Map<string, string>()
  let ids: Pick<SharedIds, 'pair' | 'echo'> = new IdPairs()

  /** A recorded text, naming this run’s things. */
  function echo(text: string): string {
    const own = toPlayed.size ? replaceUuids(text, (uuid) => toPlayed.get(uuid) ?? uuid) : text
    return ids.echo(own)
  }

  return {
    echo,

    echoBytes(bytes: Uint8Array): Uint8Array {
      if (!isUtf8(bytes)) return bytes
      const text = Buffer.from(bytes).toString()
      const own = echo(text)
      return own === text ? bytes : Buffer.from(own)
    },

    /** The UUID that the recording has in this one’s place. */
    recordedUuid: (uuid: string): string => toRecorded.get(uuid) ?? uuid,

    /** Both requests have the same key, so their UUIDs stand in the same places. */
    pairUuids(now: unknown, recorded: unknown) {
      const own = uuidsIn(now)
      const theirs = uuidsIn(recorded)
      if (own.length !== theirs.length) return
      for (const [at, uuid] of own.entries()) {
        const before = theirs[at]
        if (before === undefined || before === uuid) continue
        toRecorded.set(uuid, before)
        toPlayed.set(before, uuid)
      }
    },

    /** `now` has its ids whole. */
    pairIds(now: unknown, recorded: unknown) {
      ids.pair(now, recorded)
    },

    /** From now on the wrappers of helpers are told, and tell, by the files of this folder. */
    shareIn(state: string) {
      ids = sharedIds(state, 'player.json')
    },
  }
}

export type PlayedNames = ReturnType<typeof playedNames>
