import { fromBase64, fromUtf8, toBase64Url, utf8 } from './encodings.ts'
import { isHandle } from './handles.ts'
import { LINK_BYTES } from './limits.ts'

export const MAC_LINK_PATH = '/mac'
export const COMPUTER_LINK_PATH = '/c'
export const FRIEND_LINK_PATH = '/i'
/** Invites made before the handle moved into the path. They are still read. */
export const OLD_FRIEND_LINK_PATH = '/l'
export const PROFILE_LINK_PATH = '/p'

/** What a device needs to join another: the secret, and the id of the computer that made it. */
export interface JoinFields {
  secret: string
  mac: string
}

/** The group that an invite is for; a group may have no name. */
export interface InvitedGroup {
  name?: string
}

export interface FriendLink {
  origin: string
  handle: string
  secret: string
  /** The id of the first device on the maker’s device list. */
  root: string
  group?: InvitedGroup
}

export interface ProfileLink {
  origin: string
  handle: string
  token: string
  root: string
}

/** For a phone that pairs with this computer. */
export function joinLink(origin: string, secret: string, mac: string): string {
  return `${origin}/join#${secret}.${mac}`
}

/** Made on a new computer, to be pasted into one that holds the handle. */
export function macLink(origin: string, secret: string, mac: string): string {
  return `${origin}${MAC_LINK_PATH}#${secret}.${mac}`
}

/** Made on a computer that holds the handle, to be pasted into a new one. */
export function computerLink(origin: string, secret: string, mac: string): string {
  return `${origin}${COMPUTER_LINK_PATH}#${secret}.${mac}`
}

export function friendLink(
  origin: string,
  handle: string,
  secret: string,
  root: string,
  group?: InvitedGroup,
): string {
  return `${origin}${FRIEND_LINK_PATH}/${handle}#${secret}.${root}${groupPart(group)}`
}

export function profileLink(origin: string, handle: string, token: string, root: string): string {
  return `${origin}${PROFILE_LINK_PATH}#${handle}.${token}.${root}`
}

/** Readers take 200 characters of a group’s name, which carry this many bytes. */
const GROUP_NAME_BYTES = 150

/** The end of an invite link that names its group, cut at a whole character where it is long. */
export function groupPart(group?: InvitedGroup): string {
  if (!group) return ''
  const room = new Uint8Array(GROUP_NAME_BYTES)
  const { written } = new TextEncoder().encodeInto(group.name ?? '', room)
  return `~${toBase64Url(room.subarray(0, written))}`
}

const SECRET = '[A-Za-z0-9_-]{22,}'
const DEVICE = '[0-9a-f]{32}'
const GROUP = '(?:~([A-Za-z0-9_-]{0,200}))?'
const JOIN = new RegExp(`^(${SECRET})\\.(${DEVICE})$`)
const INVITE = new RegExp(`^(${SECRET})\\.(${DEVICE})${GROUP}$`)
const OLD_INVITE = new RegExp(`^([a-z0-9._]+)\\.(${SECRET})\\.(${DEVICE})${GROUP}$`)
const PROFILE = new RegExp(`^([a-z0-9._]+)\\.(${SECRET})\\.(${DEVICE})$`)

export function readJoin(fragment: string): JoinFields | undefined {
  const [, secret, mac] = JOIN.exec(plainFragment(fragment) ?? '') ?? []
  return secret && mac ? { secret, mac } : undefined
}

export type Pasted =
  | { kind: 'none' | 'friend' | 'square' }
  | ({ kind: 'mac' | 'computer'; origin: string } & JoinFields)

/** What sort of link somebody pasted. */
export function readPasted(text: string): Pasted {
  const url = webAddress(text.trim())
  if (!url) return { kind: 'none' }
  if (readFriendLink(text) || readProfileLink(text)) return { kind: 'friend' }

  const join = readJoin(url.hash)
  if (!join) return { kind: 'none' }
  if (isAt(url, MAC_LINK_PATH)) return { kind: 'mac', origin: url.origin, ...join }
  if (isAt(url, COMPUTER_LINK_PATH)) return { kind: 'computer', origin: url.origin, ...join }
  return { kind: isAt(url, '/join') ? 'square' : 'none' }
}

/** An invite link, also one that was copied without its "https://". */
export function readFriendLink(text: string | undefined): FriendLink | undefined {
  const url = webAddress(withScheme(text))
  const fragment = url && plainFragment(url.hash)
  if (!fragment) return undefined

  const inPath = inviteHandleOf(url.pathname)
  const fields = inPath
    ? [inPath, ...(INVITE.exec(fragment)?.slice(1) ?? [])]
    : isAt(url, OLD_FRIEND_LINK_PATH)
      ? (OLD_INVITE.exec(fragment)?.slice(1) ?? [])
      : []
  const [handle, secret, root, group] = fields
  if (!isHandle(handle) || !secret || !root) return undefined

  const link = { origin: url.origin, handle, secret, root }
  if (group === undefined) return link
  const name = hintName(group)
  return { ...link, group: name ? { name } : {} }
}

export function readProfileLink(text: string | undefined): ProfileLink | undefined {
  const url = webAddress(withScheme(text))
  if (!url || !isAt(url, PROFILE_LINK_PATH)) return undefined
  const [, handle, token, root] = PROFILE.exec(plainFragment(url.hash) ?? '') ?? []
  return isHandle(handle) && token && root ? { origin: url.origin, handle, token, root } : undefined
}

/** The handle in an invite link’s path. */
export function inviteHandleOf(path: string): string | undefined {
  const handle = /^\/i\/([^/]+)\/*$/.exec(path)?.[1]
  return isHandle(handle) ? handle : undefined
}

/** The group’s name that an invite link carries behind its "~". */
export function hintName(part: string): string | undefined {
  try {
    const name = fromUtf8(fromBase64(part.replaceAll('-', '+').replaceAll('_', '/')))
    // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what has to go.
    const line = name.replace(/[\u0000-\u001f\u007f]/g, '').replace(/\s+/g, ' ')
    return line.trim().slice(0, 64) || undefined
  } catch {
    return undefined
  }
}

/** What somebody who knocks says, as one line; nothing when it is empty or too long. */
export function knockLineOf(value: unknown): string | undefined {
  if (typeof value !== 'string') return undefined
  const line = value.replace(/\s+/g, ' ').trim()
  return line && utf8(line).length <= LINK_BYTES ? line : undefined
}

/** The address, when it is one of the web. */
export function webAddress(text: string): URL | undefined {
  const url = URL.parse(text)
  return url && /^https?:$/.test(url.protocol) ? url : undefined
}

function withScheme(text = ''): string {
  const link = text.trim()
  return /^[a-z][a-z0-9+.-]*:\/\//i.test(link) ? link : `https://${link}`
}

function isAt(url: URL, path: string): boolean {
  return url.pathname.startsWith(path) && /^\/*$/.test(url.pathname.slice(path.length))
}

/** A fragment as it was written: messages break long links over lines and escape them. */
function plainFragment(fragment: string): string | undefined {
  try {
    return decodeURIComponent(fragment.replace(/^#/, '')).replace(/\s+/g, '')
  } catch {
    return undefined
  }
}
