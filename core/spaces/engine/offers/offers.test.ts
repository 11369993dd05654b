import assert from 'node:assert/strict'
import { test } from 'node:test'
import { claim } from '../records/claims.ts'
import { foundations } from '../sources/foundations.ts'
import { testSpaces } from '../test-spaces.ts'
import { offersInWords } from './in-words.ts'
import { menu } from './menu.ts'
import { people } from './people.ts'
import { pick } from './pick.ts'
import { rowOf } from './row-of.ts'

test('the menu has connected services first, with what a space holds of each', async (t) => {
  const { e, here, garden } = await testSpaces(t)
  const more = { logo: 'x', where: 'service', offers: [] } as const
  const offers = [{ item: 'model', label: 'Add a model', pick: 'search' as const }]
  e.spaces.offers.declare({ ...more, id: 'hub', name: 'Hub', open: true, offers })
  const thing = { app: 'code', kind: 'project', title: 'Shop', open: '#/code/1' }
  e.things.add({ ...thing, id: 'code:1' })
  here(() => claim(garden.id, ['code:1']))
  const { sources } = here(foundations)
  for (const address of ['#tea', '#rain']) {
    here(() => sources.add(garden.id, { kind: 'slack.channel', address }))
  }

  const { services, always, apps, later } = here(() => menu(garden.id))
  const ids = [services, always, apps, later].map((groups) => groups.map(({ id }) => id))
  assert.deepEqual(ids, [['slack', 'hub'], ['files', 'web'], ['code'], ['github']])
  assert.deepEqual([services[0]?.offers[0]?.here, apps[0]?.offers[0]?.here], [2, 1])
  assert.deepEqual(services[0]?.accounts, [{ id: 'acme' }, { id: 'home' }])

  const words = here(() => offersInWords(garden.id))
  assert.deepEqual(words.notConnected, [{ from: 'GitHub', offers: ['Add an issue'] }])
  assert.deepEqual(words.apps[0]?.offers, [
    {
      kind: 'code.project',
      add: 'Add a Code project',
      picks: 'claims a thing from the app',
      here: 1,
    },
  ])
})

test('a pick shows what its service lists, and why it doesn’t', async (t) => {
  const { e, add, here, garden } = await testSpaces(t)
  const inputs: unknown[] = []
  add('slack.channels', (input) => {
    inputs.push(input)
    if (inputs.length > 2) throw new Error('no')
    return { summary: '2 channels', data: [{ name: 'tea' }, { name: 'rain' }] }
  })
  const { sources } = here(foundations)
  here(() => sources.add(garden.id, { kind: 'slack.channel', address: '#tea', account: 'home' }))
  const channels = (account?: string) =>
    here(() => pick(garden.id, 'slack.channel', account ? { account } : {}))

  const pickLines = async (account?: string) => {
    const { rows, who } = await channels(account)
    return [who, ...rows.map(({ address, here }) => `${address} ${here}`)]
  }
  assert.deepEqual(await pickLines('home'), ['@ann of home', '#tea true', '#rain false'])
  assert.deepEqual(await pickLines(), ['@ann of acme', '#tea false', '#rain false'])
  assert.deepEqual(await channels(), {
    kind: 'slack.channel',
    rows: [],
    summary: '',
    failed: 'Something went wrong.',
  })
  const blank = await here(() => pick(garden.id, 'slack.contact', { words: ' ' }))
  assert.deepEqual(blank.rows, [])
  e.spaces.offers.declare({
    id: 'post',
    name: 'Post',
    logo: 'post',
    where: 'service',
    offers: [{ item: 'box', label: 'Add a box', pick: 'list', list: 'post.boxes' }],
  })
  await assert.rejects(
    here(() => pick(garden.id, 'post.box', {})),
    { line: 'Post isn’t connected.', fix: 'Connect Post, then pick it.', status: 409 },
  )
})

test('one person is found in several services by their address', async (t) => {
  const { e, add, here, garden } = await testSpaces(t, { connected: () => ['mail', 'slack'] })
  e.spaces.offers.declare({
    id: 'mail',
    name: 'Mail',
    logo: 'mail',
    where: 'service',
    accounts: () => ['me'],
    offers: [
      {
        item: 'contact',
        label: 'Add a contact',
        pick: 'search',
        same: 'person',
        list: 'mail.people',
        row: { address: 'email', title: 'name', email: 'email' },
      },
    ],
  })
  const ann = { handle: 'ann', name: 'Ann', email: 'Ann@a.test' }
  add('slack.users', () => ({ summary: '', data: [{ handle: 'bo', name: 'Bo' }, ann] }))
  add('mail.people', () => ({ summary: '', data: [{ name: 'Ann Lee', email: 'ann@a.test' }] }))
  const { sources } = here(foundations)
  here(() => sources.add(garden.id, { kind: 'slack.contact', address: '@ann' }))

  const { people: found, from } = await here(() => people(garden.id, 'a'))
  assert.deepEqual(
    found.map(({ name, places }) => [
      name,
      ...places.map((place) => `${place.name} ${place.here}`),
    ]),
    [
      ['Ann Lee', 'Mail false', 'Slack true'],
      ['Bo', 'Slack false'],
    ],
  )
  assert.deepEqual(
    from.map(({ byEmail }) => byEmail),
    [true, false],
  )
})

test('a source stands on the page with its account, app or the automations', async (t) => {
  const { here, garden } = await testSpaces(t)
  const source = { id: '1', title: '', line: '', at: 0, state: 'ready', address: 'x' } as const
  for (const [kind, account, expected] of [
    ['slack.channel', 'home', 'Channel, Slack channel: slack:home 0'],
    ['github.issue', undefined, 'GitHub issue, GitHub issue: github 100'],
    ['web.link', undefined, 'Link, page: web 200'],
    ['kept', undefined, 'Kept, kept result: automations 350'],
    ['tea.pot', undefined, 'Pot, pot: other 400'],
  ] as const) {
    const row = here(() => rowOf({ ...source, kind, ...(account && { account }) }, ['slack']))
    const { chip, noun, group } = row
    assert.equal(`${chip}, ${noun}: ${group.id} ${group.order}`, expected)
  }
  const { sources } = here(foundations)
  const waiting = here(() => sources.add(garden.id, { kind: 'github.issue', address: '' }))
  const service = { id: 'github', name: 'GitHub', connected: false }
  assert.deepEqual(here(() => rowOf(waiting, [])).service, service)
})
