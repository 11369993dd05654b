import type { TestContext } from 'node:test'
import { fakePhone } from '../fakes/phone.ts'
import { fakeRelay } from '../fakes/relay.ts'
import { scratchHome } from '../scratch-home.ts'
import { type WindowEngine, windowEngine } from './window-engine.ts'

interface People {
  made: { id: string; link: string }
  opened: { ask: string }
  friends: { state: string }[]
  chats: { unread: number }[]
  pairing: { digits: string; offer?: object }
}

const CHAT: [from: 'ada' | 'bob', words: string][] = [
  ['ada', 'The peas are in.'],
  ['bob', 'Already? It froze last night.'],
  ['ada', 'They are under glass. Come and see on Sunday.'],
  ['bob', 'I’ll bring the cake.'],
]

/** Puts the person on the relay as @ada, with a phone, a group, and @bob as a friend who writes. */
export async function playFriends(t: Pick<TestContext, 'after'>, ada: WindowEngine) {
  const relay = await fakeRelay()
  t.after(() => relay.close())
  const bob = await windowEngine(scratchHome(), {
    TESSARY_SECRETS_KEY: 'another key of thirty-two letters',
    TESSARY_DEVICE_FORM: 'macbook',
  })
  t.after(bob.stop)
  const people = { ada, bob }
  const press = (who: keyof typeof people, path: string, body: object = {}) =>
    people[who].ask<People>(`POST /tessary${path}`, body)

  for (const who of ['ada', 'bob'] as const) {
    await press(who, '/settings', { origin: relay.origin })
    await press(who, '/join', { handle: who })
  }
  const { made } = await press('ada', '/invites')
  await press('ada', `/invites/${made.id}/given`)
  const { opened } = await press('bob', '/friends/open', { link: made.link })
  await bob.ask(`POST /asks/${opened.ask}`, { value: 'yes' })
  for (const { when } of [ada, bob]) {
    await when<People>('/tessary', ({ friends }) => friends[0]?.state === 'pinned')
  }
  for (const [from, words] of CHAT) {
    const to = from === 'ada' ? 'bob' : 'ada'
    await press(from, `/chats/${to}/say`, { words })
    await people[to].when<People>('/tessary', ({ chats }) => chats[0]?.unread)
    await press(to, `/chats/${from}/read`)
  }
  await press('bob', '/chats/ada/say', { words: 'Which cake?' })
  await press('ada', '/groups', { name: 'Allotment', members: ['bob'] })

  const { pairing } = await press('ada', '/pair/start')
  const phone = fakePhone(relay, { name: 'Pixel' })
  await phone.offer(pairing.digits.replace(' ', ''))
  await ada.when<People>('/tessary', ({ pairing }) => pairing?.offer)
  await press('ada', '/pair/accept')
  await phone.joined()
}
