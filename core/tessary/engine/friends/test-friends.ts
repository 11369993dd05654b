import { personOf } from '../device/records.ts'
import { type HomeOnRelay, until } from '../test-homes.ts'
import type { Friend } from '../types/friends.ts'
import type { MadeInvite } from './invites/made.ts'
import { heldFriend } from './records.ts'

type Home = Omit<HomeOnRelay, 'me'>

/** An invite of that home’s, given to somebody. */
export async function givenInvite(home: Home, choice = {}): Promise<MadeInvite> {
  const { body } = await home.ask<{ made: MadeInvite }>('POST /tessary/invites', choice)
  await home.ask(`POST /tessary/invites/${body.made.id}/given`)
  return body.made
}

/** Opens an invite link and says yes to the ask about it. */
export async function acceptInvite({ ask, e }: Home, { link }: MadeInvite) {
  const { body } = await ask<{ opened: { ask: string } }>('POST /tessary/friends/open', { link })
  e.asks.answer(body.opened.ask, 'yes')
}

/** Waits until a home holds somebody in that state. */
export async function untilFriend(
  { n }: Home,
  handle = '',
  state: Friend['state'] = 'pinned',
): Promise<Friend> {
  await until(() => heldFriend(n, handle)?.state === state, `@${handle} being ${state}`)
  return heldFriend(n, handle) as Friend
}

/** Two homes whose people are friends: the second took an invite of the first. */
export async function befriended(maker: Home, opener: Home): Promise<MadeInvite> {
  const invite = await givenInvite(maker)
  await acceptInvite(opener, invite)
  await untilFriend(maker, personOf(opener.n)?.handle)
  await untilFriend(opener, personOf(maker.n)?.handle)
  return invite
}
