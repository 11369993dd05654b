import { present } from '#packages/contracts'
import { client } from '../client/index.ts'
import type { Kept } from '../client/kept.ts'
import { refusalOf } from '../client/method.ts'
import type { SlackUser } from '../client/types.ts'

/** After these Slack names them to nobody, so they aren’t asked about again. */
const UNKNOWN = ['user_not_found', 'user_not_visible']

/** Someone as Slack has them now; undefined when it doesn’t name them. */
export async function userOf(id: string): Promise<SlackUser | undefined> {
  const { known } = await client.kept()
  try {
    const { user } = await client.call<{ user: SlackUser }>('users.info', { user: id })
    const whole = { ...user, id }
    noteUser(known, whole)
    return whole
  } catch (error) {
    if (!UNKNOWN.includes(refusalOf(error) ?? '')) throw error
    known.set(id, { name: id })
    return undefined
  }
}

export function noteUser(known: Kept['known'], user: SlackUser) {
  const { id, name, is_bot: isBot } = user
  known.set(
    id,
    present({
      name: shownName(user),
      handle: name ? `@${name}` : undefined,
      pic: picOfUser(user),
      bot: isBot || undefined,
    }),
  )
}

/**
 * Asks who people are that nobody asked about yet. Where Slack can’t say now, their id stands for
 * them until the next time.
 */
export async function learn(ids: (string | undefined)[]) {
  const { known } = await client.kept()
  for (const id of new Set(ids)) {
    if (!id || known.has(id)) continue
    try {
      await userOf(id)
    } catch (error) {
      // It was no word about this one: the others would fare the same.
      if (!refusalOf(error)) return
    }
  }
}

export function shownName({ id, name, real_name: realName, profile }: SlackUser): string {
  return profile?.display_name || realName || name || id
}

/** Their own picture, not the one that Slack draws for those without. */
function picOfUser({ profile }: SlackUser) {
  if (!profile || profile.is_custom_image === false) return undefined
  const link = profile.image_192 || profile.image_72
  return link?.startsWith('https://') ? link : undefined
}
