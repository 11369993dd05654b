import type { Context } from 'hono'
import { readProfileLink } from '#packages/contracts'
import { bodyOf, type Door } from '#packages/engine'
import { callerOf } from '../device/caller.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { presses, textIn } from '../view/press.ts'
import { compareKeys } from './compare.ts'
import { cancelInvite, forgetInvite, giveInvite } from './invites/give.ts'
import { inviteMade, type MadeInvite } from './invites/made.ts'
import { chooseInvite, makeInvite } from './invites/make.ts'
import { knockOn, openProfile } from './knocks/knock-on.ts'
import { compareKnock, dropKnock, leaveKnock } from './knocks/press.ts'
import { gaveProfile, newProfileLink } from './knocks/profile.ts'
import { askMember } from './members/ask-member.ts'
import { openInviteLink, webForm } from './opening/open-link.ts'
import { removeFriend, undoFriend } from './remove.ts'
import { openedNow } from './upkeep/left.ts'
import { friendsForPhone } from './view.ts'

export function friendRoutes(door: Door, n: FeatureState) {
  const press = presses(door, n)
  door.get('/tessary/friends', async (c) => c.json(await friendsForPhone(n)))
  press('/tessary/opened', () => openedNow(n))

  door.post('/tessary/friends/open', async (c) => {
    const link = webForm(n, textIn(await bodyOf(c), 'link'))
    const preview = readProfileLink(link)
      ? { knock: await openProfile(n, link) }
      : { opened: await openInviteLink(n, link) }
    return c.json({ ...n.on.view(), ...preview })
  })
  press('/tessary/friends/knock', (body) => knockOn(n, textIn(body, 'link'), body.line))
  press('/tessary/friends/:handle/undo', (_, param) => undoFriend(n, param('handle')))
  press('/tessary/friends/:handle/remove', (_, param) => removeFriend(n, param('handle')))
  press('/tessary/friends/:handle/compare', ({ pressed }, param) =>
    compareKeys(n, param('handle'), pressed),
  )
  press('/tessary/groups/:id/members/:handle/friend', (_, param) =>
    askMember(n, param('id'), param('handle')),
  )

  press('/tessary/profile/new', () => newProfileLink(n))
  press('/tessary/profile/given', () => gaveProfile(n))
  press('/tessary/knocks/:handle/compare', ({ pressed }, param) =>
    compareKnock(n, param('handle'), pressed),
  )
  press('/tessary/knocks/:handle/not-now', (_, param) => leaveKnock(n, param('handle')))
  press('/tessary/knocks/:handle/take-back', (_, param) => dropKnock(n, param('handle'), 'out'))
}

/** A phone makes and hands on invites too, and is told no more than it asked for. */
export function inviteRoutes(door: Door, n: FeatureState) {
  const isPhone = (c: Context) => callerOf(c).origin === 'device'
  const answerMade = (c: Context, made: MadeInvite) =>
    c.json(isPhone(c) ? { made } : { ...n.on.view(), made })

  door.post('/tessary/invites', async (c) => answerMade(c, await makeInvite(n, await bodyOf(c))))
  door.get('/tessary/invites/:id', async (c) =>
    answerMade(c, await inviteMade(n, c.req.param('id'))),
  )
  door.post('/tessary/invites/:id/choice', async (c) =>
    answerMade(c, await chooseInvite(n, c.req.param('id'), await bodyOf(c))),
  )
  for (const [act, work, told] of [
    ['given', giveInvite, { given: true }],
    ['forget', forgetInvite, { forgotten: true }],
    ['cancel', cancelInvite, { cancelled: true }],
  ] as const) {
    door.post(`/tessary/invites/:id/${act}`, (c) => {
      work(n, c.req.param('id'))
      return c.json(isPhone(c) ? told : n.on.view())
    })
  }
}
