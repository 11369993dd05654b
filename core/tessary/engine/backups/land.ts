import { isRecord } from '#packages/contracts'
import { isBackupFile } from '#packages/contracts/tessary-crypto.ts'
import { landBackup } from '../chats/kept/land.ts'
import { isFriend } from '../friends/friend-check.ts'
import { asRemoved, goneOf, isGoneBy } from '../friends/gone.ts'
import { inviteOfLink, invitesOf, isInvite, writeInvites } from '../friends/invites/records.ts'
import { landProfile } from '../friends/knocks/profile.ts'
import { friendsOf, writeFriends } from '../friends/records.ts'
import { serially } from '../groups/queue.ts'
import { heldGroup, isGroupFile, writeGroup } from '../groups/records.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { Invite } from '../types/friends.ts'
import { plotsTaken } from '../water/islands.ts'

/**
 * Merges one file of a backup into this home. What is here wins; a group’s record grows, and so do
 * the lists and chats.
 */
export async function landBackupFile(n: FeatureState, name: string, value: unknown) {
  if (!isBackupFile(name) || !isRecord(value)) return
  const [folder, file = ''] = name.split('/')
  if (folder === 'chats') {
    landBackup(n, file.slice(0, -'.json'.length), listIn(value.msgs))
  } else if (folder === 'groups') {
    await landGroup(n, file, value)
  } else if (name === 'friends.json') {
    landFriends(n, listIn(value.friends))
  } else if (name === 'invites.json') {
    landInvites(n, listIn(value.invites).filter(isInvite))
  } else if (name === 'links.json') {
    const links = listIn(value.links).filter((link) => !isRecord(link) || link.state !== 'open')
    landInvites(
      n,
      links.flatMap((link) => inviteOfLink(link) ?? []),
    )
  } else {
    landProfile(n, value)
  }
}

/** Written also when nobody comes back, in place of a damaged one. */
function landFriends(n: FeatureState, friends: readonly unknown[]) {
  const ownFriends = friendsOf(n)
  const handles = new Set(ownFriends.map(({ handle }) => handle))
  const takenPlots = plotsTaken(ownFriends)
  const back = friends.filter(isFriend).filter(({ handle }) => !handles.has(handle))
  // An island whose place is another’s now gets a free one.
  const returning = back.map(({ plot, ...friend }) =>
    plot === undefined || takenPlots.includes(plot) ? friend : { ...friend, plot },
  )
  const gone = goneOf(n)
  const landed = n.sw.now()
  const records = returning.map((friend) => {
    if (friend.vouched !== undefined) return friend
    // Whoever was removed since holds this person no more: only the chat comes back.
    const isRemoved = gone.some((entry) => isGoneBy(entry, friend))
    return { ...(isRemoved ? asRemoved(friend) : friend), landed }
  })
  writeFriends(n, [...ownFriends, ...records])
}

function landInvites(n: FeatureState, invites: readonly Invite[]) {
  const ownInvites = invitesOf(n)
  const back = invites.filter((invite) => !ownInvites.some(({ id }) => id === invite.id))
  writeInvites(n, [...ownInvites, ...back])
}

/** Only within the groups’ queue may a group’s file be read and written. */
function landGroup(n: FeatureState, file: string, group: Record<string, unknown>) {
  if (!isGroupFile(group) || file !== `${group.id}.json`) return
  return serially(n, () => {
    const current = heldGroup(n, group.id)
    if (!current || group.changes.length > current.changes.length) writeGroup(n, group)
  })
}

function listIn(value: unknown): readonly unknown[] {
  return Array.isArray(value) ? value : []
}
