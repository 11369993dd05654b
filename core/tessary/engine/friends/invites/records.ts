import { isHandle, isRecord } from '#packages/contracts'
import { pairHash } from '#packages/contracts/tessary-crypto.ts'
import { log } from '../../device/told.ts'
import { ownFile, removeFile } from '../../own-file.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Invite, InvitesFile } from '../../types/friends.ts'

const FILE = 'invites.json'
const OLD_FILE = 'links.json'

/** The invites that were given to somebody or accepted, the cancelled ones too. */
export function invitesOf(n: FeatureState): readonly Invite[] {
  const file = invitesFile(n).read()
  if (file) return file.invites
  const links = linksFile(n).read()
  if (!links) return []

  const invites = links.flatMap((link) => inviteOfLink(link) ?? [])
  writeInvites(n, invites)
  removeFile(n, OLD_FILE)
  log(n, `the links for one friend this Mac made became invites (${invites.length})`)
  return invites
}

export function writeInvites(n: FeatureState, invites: readonly Invite[]) {
  invitesFile(n).write({ invites })
}

/** Changes one of the recorded invites. */
export function putInvite(n: FeatureState, invite: Invite) {
  const invites = invitesOf(n)
  const at = invites.findIndex(({ id }) => id === invite.id)
  writeInvites(n, at < 0 ? [...invites, invite] : invites.with(at, invite))
}

/** An older link was for one friend, and over once that one had accepted it. */
export function inviteOfLink(link: unknown): Invite | undefined {
  if (!isRecord(link)) return undefined
  const { secret, made, state, handle } = link
  const id = typeof link.id === 'string' ? link.id : typeof secret === 'string' && pairHash(secret)
  if (!id) return undefined
  const at = typeof made === 'number' ? made : 0
  const by = isHandle(handle)
    ? [{ handle, at: typeof link.used === 'number' ? link.used : at }]
    : []
  return state === 'open' && typeof secret === 'string'
    ? { id, secret, made: at, state, by }
    : { id, made: at, state: 'cancelled', by }
}

function invitesFile(n: FeatureState) {
  return ownFile<InvitesFile>(n, FILE, (json) =>
    isRecord(json) && Array.isArray(json.invites)
      ? { invites: json.invites.filter(isInvite) }
      : undefined,
  )
}

function linksFile(n: FeatureState) {
  return ownFile<readonly unknown[]>(n, OLD_FILE, (json) =>
    isRecord(json) && Array.isArray(json.links) ? json.links : undefined,
  )
}

export function isInvite(value: unknown): value is Invite {
  return (
    isRecord(value) &&
    typeof value.id === 'string' &&
    typeof value.made === 'number' &&
    (value.state === 'open' || value.state === 'cancelled') &&
    Array.isArray(value.by)
  )
}
