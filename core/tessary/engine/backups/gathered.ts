import { isRecord } from '#packages/contracts'
import { type BackupHolds, isBackupFile, isChatKey } from '#packages/contracts/tessary-crypto.ts'
import { chatKeys, messagesOf } from '../chats/kept/kept-chats.ts'
import { invitesOf } from '../friends/invites/records.ts'
import { friendsOf } from '../friends/records.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { Friend } from '../types/friends.ts'
import { BACKUP_SAYS } from './says.ts'

export interface Gathered {
  /** By the name of the file in this home. */
  files: Record<string, unknown>
  holds: BackupHolds
}

/**
 * All that a backup holds. Something that is there and can’t be read is a failure: a backup without
 * it would replace the one that may be its only copy.
 */
export function gathered(n: FeatureState): Gathered {
  // Links from before there were invites become some.
  const invites = invitesOf(n)
  const files: Record<string, unknown> = {}
  if (recordIn(n, 'friends.json')) files['friends.json'] = { friends: friendsOf(n) }
  if (recordIn(n, 'invites.json')) {
    const closed = invites.filter(({ state }) => state !== 'open')
    files['invites.json'] = { invites: closed.map(({ secret: _, ...invite }) => invite) }
  }
  const profile = recordIn(n, 'profile.json')
  if (profile) files['profile.json'] = profile

  const groups = namesIn(n, 'groups')
  for (const name of groups) files[name] = recordIn(n, name)
  const chats = chatsOf(n)
  Object.assign(files, chats)
  return {
    files,
    holds: {
      friends: friendsOf(n).filter(isOwnFriend).length,
      groups: groups.length,
      chats: Object.keys(chats).length,
    },
  }
}

/** Chats are held in memory, where the newest messages may not be written yet. */
function chatsOf(n: FeatureState): Record<string, unknown> {
  const names = chatKeys(n).map((chat) => [chat, `chats/${chat}.json`] as const)
  const held = new Set<string>(names.map(([, name]) => name))
  const unread = namesIn(n, 'chats').find((name) => !held.has(name) && isChatFile(name))
  if (unread) throw BACKUP_SAYS.damaged(unread)
  return Object.fromEntries(
    names.map(([chat, name]) => [
      name,
      { msgs: messagesOf(n, chat).map(({ owed: _, ...message }) => message) },
    ]),
  )
}

function isChatFile(name: string): boolean {
  return isChatKey(name.slice('chats/'.length, -'.json'.length))
}

function namesIn(n: FeatureState, folder: string): string[] {
  return n.h.files
    .own()
    .list(folder)
    .filter(({ dir }) => !dir)
    .map(({ name }) => `${folder}/${name}`)
    .filter(isBackupFile)
}

/** Undefined when there is no such file. */
function recordIn(n: FeatureState, name: string): Record<string, unknown> | undefined {
  const files = n.h.files.own()
  if (!files.exists(name)) return undefined
  const json = files.readJson(name)
  if (!isRecord(json)) throw BACKUP_SAYS.damaged(name)
  return json
}

function isOwnFriend({ state, vouched }: Friend): boolean {
  return state !== 'ended' && vouched === undefined
}
