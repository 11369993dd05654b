import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Offerer, SpaceOffer } from '../types.ts'
import { inputOf } from './input-of.ts'
import { offersRegistry } from './registry.ts'
import { render } from './render.ts'
import { rowsOf } from './rows-of.ts'
import { textOf } from './text-of.ts'

const MAIL = '{subject}[, from {from}][ ({at:day})]: {snippet}'
const NOON = new Date(2026, 9, 1, 12).getTime()

for (const [template, row, filled, why] of [
  [MAIL, { subject: 'Tea', at: NOON, snippet: 'Hi' }, 'Tea (2026-10-01): Hi', 'parts drop out'],
  [MAIL, { subject: 'Tea', from: '{snippet}', snippet: 'Hi' }, 'Tea, from {snippet}: Hi', 'once'],
  ['name', { name: ' #general ' }, '#general', 'a bare field'],
  ['constructor', {}, '', 'only its own fields'],
  ['{n} rows', { n: 0 }, '0 rows', 'a zero is something'],
  ['{at:day}', { at: '2026-10-01T09:30' }, '2026-10-01', 'a date with a time'],
  ['{at:day}', { at: 'in the spring' }, 'in the spr', 'no date'],
] as const) {
  test(`template ${template}: ${why}`, () => assert.equal(render(template, row), filled))
}

test('a strict template needs every field outside its optional parts', () => {
  assert.deepEqual(
    [
      render('{a} of {b}', { a: 1 }, true),
      render('{a} of {b}', { a: 1 }),
      render('{a}[ of {b}]', { a: 1 }, true),
    ],
    ['', '1 of', '1'],
  )
})

const offer = (item: string, more: Partial<SpaceOffer> = {}): SpaceOffer => {
  return { item, label: `Add a ${item}`, pick: 'link', ...more }
}

test('rows to pick from', () => {
  const row = { address: 'id', title: '{name}', line: ['{topic}', '{n} members'], when: 'at' }
  const channels = offer('channel', { row: { ...row, private: 'closed', email: 'mail' } })
  const data = [
    { id: 'C1', name: 'tea', n: 3, at: '', closed: true, mail: 'Ann@Example.com' },
    { name: 'no address' },
    'no row',
  ]
  assert.deepEqual(rowsOf(channels, data), [
    { address: 'C1', title: 'tea', line: '3 members', private: true, email: 'ann@example.com' },
  ])
})

for (const [why, template, data, text] of [
  ['its own text', undefined, { text: 'Hello', title: 'Page' }, { title: 'Page', text: 'Hello' }],
  [
    'a record',
    undefined,
    { name: 'Ann', tags: ['a', { b: 1 }], left: null, on: { c: 2 } },
    { title: 'Ann', text: 'Found it\nname: Ann\ntags: a, {"b":1}\non: {"c":2}' },
  ],
  ['rows by the offer', '{by}: {say}', [{ by: 'Ann', say: 'Hi' }, {}], { text: 'Ann: Hi\n:' }],
  ['rows without one', undefined, [{ by: 'Ann', say: '' }, {}, 'last'], { text: 'by: Ann\nlast' }],
  ['nothing', undefined, undefined, { text: 'Found it' }],
] as const) {
  test(`text of a read: ${why}`, () => {
    assert.deepEqual(textOf(offer('x', { text: template }), data, 'Found it'), text)
  })
}

test('an address goes into a read as it is', () => {
  const input = { words: 'from:$address OR to:$address', count: 10 }
  assert.deepEqual(inputOf(offer('x', { input }), '$&a'), {
    words: 'from:$&a OR to:$&a',
    count: 10,
  })
})

const service = (id: string, offers: SpaceOffer[], more: Partial<Offerer> = {}): Offerer => {
  return { id, name: id, logo: id, where: 'service', offers, ...more }
}

test('a link goes to the offer that reads most of it', () => {
  const offers = offersRegistry()
  const project = '^https://(?:(\\w+)\\.sentry\\.io|sentry\\.io/(\\w+))/(\\w+)$'
  offers.declare(service('web', [offer('link', { link: '^https?://' })]))
  offers.declare(
    service('sentry', [
      offer('project', { link: project, linkAddress: '{1}{2}/{3}' }),
      offer('later', { link: '(h)(t)(t)(p)(s)', soon: true }),
    ]),
  )
  const harmful = offer('bad', { link: '^(a|a)*(b)$' })
  offers.declare(service('mine', [harmful, offer('broken', { link: '(' })], { where: 'app' }))
  const read = (link: string) => {
    const match = offers.byLink(link)
    return match && [match.kind, match.address]
  }

  assert.deepEqual(read(' https://SENTRY.io/acme/shop '), ['sentry.project', 'acme/shop'])
  assert.deepEqual(read('https://acme.sentry.io/shop'), ['sentry.project', 'acme/shop'])
  assert.deepEqual(read('https://example.com/a'), ['web.link', 'https://example.com/a'])
  assert.equal(read('a'.repeat(2000)), undefined)
})

test('who offers what, and through which account', () => {
  const offers = offersRegistry()
  const gmail = { id: 'gmail', name: 'Gmail', logo: 'gmail' }
  const accounts = () => ['ann', 'bo']
  offers.declare(service('google', [offer('label', { of: gmail })], { accounts }))
  offers.declare(service('hub', [offer('model'), offer('space', { soon: true })], { open: true }))
  const broken = () => assert.fail('no accounts now')
  offers.declare(service('slack', [offer('channel')], { accounts: broken, who: broken }))
  offers.declare(service('google', [offer('label', { of: gmail })], { accounts }))
  offers.fallback(service('slack', []))

  assert.deepEqual(
    {
      order: offers.list().map(({ id }) => id),
      now: offers.kinds([]),
      withSlack: offers.kinds(['slack']),
      accounts: ['gmail.label', 'slack.channel', 'thing'].map((kind) => offers.accountFor(kind)),
      named: offers.accountFor('gmail.label', 'bo'),
      who: offers.whoOf(service('slack', [], { who: broken })),
    },
    {
      order: ['google', 'hub', 'slack'],
      now: ['hub.model'],
      withSlack: ['hub.model', 'slack.channel'],
      accounts: ['ann', undefined, undefined],
      named: 'bo',
      who: undefined,
    },
  )
})
