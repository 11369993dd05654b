import { FACE_BYTES, isHandle, isRecord } from '#packages/contracts'
import { shapeOf } from '#packages/contracts/tessary-crypto.ts'
import type { Friend } from '../types/friends.ts'
import { isFaceSized } from './face-size.ts'

/** Whether a value is a friend’s record, as this home keeps it and other computers send it. */
export function isFriend(value: unknown): value is Friend {
  if (!isRecord(value)) return false
  const { handle, root, head, how, since, state } = value
  return (
    isHandle(handle) &&
    isDeviceId(root) &&
    shapeOf(head).ok &&
    ['made', 'opened', 'knock', 'group'].includes(String(how)) &&
    Number.isFinite(since) &&
    ['sent', 'pinned', 'ended'].includes(String(state))
  )
}

export function isDeviceId(value: unknown): value is string {
  return typeof value === 'string' && /^[0-9a-f]{32}$/.test(value)
}

/** A face as people send theirs: a small JPEG or PNG as a data URL. */
export function picOf(value: unknown): string | undefined {
  if (typeof value !== 'string' || value.length > FACE_LENGTH) return undefined
  const [, data] = /^data:image\/(?:jpeg|png);base64,([A-Za-z0-9+/=]+)$/.exec(value) ?? []
  return data && isFaceSized(Buffer.from(data, 'base64')) ? value : undefined
}

/** What a face of the most bytes comes to in base64, after its type. */
const FACE_LENGTH = 'data:image/jpeg;base64,'.length + Math.ceil(FACE_BYTES / 3) * 4
