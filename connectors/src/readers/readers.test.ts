import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Engine, KeptItem, Reader, ReaderItem } from '#packages/engine'
import { offline, slowDown } from '#packages/engine'
import { accountInHand } from '#packages/functions'
import type { PageBack, ReadersNeed, WhatsappMessage } from '../types.ts'
import { readers } from './readers.ts'

const DAY = 24 * 60 * 60_000
const NOW = 100 * DAY

/** Readers over Slack’s accounts, with a clock that moves only while somebody sleeps. */
function setUp({
  accounts = [],
  reader = {},
  whatsapp = {},
  via = 'session',
}: {
  accounts?: string[]
  reader?: Partial<Reader>
  whatsapp?: object
  via?: string
} = {}) {
  const clock = { now: NOW }
  const slept: number[] = []
  const log: string[] = []
  const all = readers({
    e: {
      store: { now: () => clock.now },
      log: (line: string, detail?: unknown) => log.push(detail ? `${line}: ${detail}` : line),
    } as unknown as Engine,
    accountIds: (service: string) => (service === 'slack' ? accounts : undefined),
    nameOf: (service: string) => ({ slack: 'Slack', notion: 'Notion' })[service],
    via: () => via,
    whatsapp,
    async sleep(ms: number) {
      slept.push(ms)
      clock.now += ms
    },
  } as unknown as ReadersNeed)
  all.addReader('slack', { items: async () => [], send: async () => {}, ...reader })
  return { all, clock, slept, log }
}

const item = (id: string, at: number): ReaderItem => ({
  id,
  at,
  thread: 't',
  from: { name: 'Ada' },
  text: id,
})

const keptItem = { id: 'a' } as KeptItem

test('items come from every account, stamped and in order, past one that fails', async () => {
  const failing = new Set(['beta'])
  const { all, log } = setUp({
    accounts: ['acme', 'beta', 'corp'],
    reader: {
      async items() {
        const account = accountInHand('slack') ?? 'none'
        if (failing.has(account)) throw offline({ name: 'Slack' })
        return [item(account, account === 'acme' ? 2 : 1)]
      },
    },
  })
  const items = await all.items('slack', undefined, 0)
  assert.deepEqual(
    items.map(({ id, service, account }) => ({ id, service, account })),
    [
      { id: 'corp', service: 'slack', account: 'corp' },
      { id: 'acme', service: 'slack', account: 'acme' },
    ],
  )
  assert.deepEqual(log, ['inbox: an account of Slack didn’t answer: Slack didn’t answer.'])

  failing.add('acme').add('corp')
  await assert.rejects(() => all.items('slack', undefined, 0), { line: 'Slack didn’t answer.' })
})

test('which account is meant', async () => {
  const asked: (string | undefined)[] = []
  const reader = {
    async send() {
      asked.push(accountInHand('slack'))
    },
  }
  const message = { thread: 't', text: 'Hello' }
  const several = setUp({ accounts: ['acme', 'beta'], reader }).all
  for (const [ask, refusal] of [
    [() => several.send('slack', undefined, message), { line: 'Which account? slack: acme, beta' }],
    [
      () => several.send('slack', 'corp', message),
      { line: 'Slack has no account “corp”.', fix: 'Its accounts: acme, beta.', status: 403 },
    ],
    [
      () => several.send('slack', undefined, { thread: 't', text: ' \n' }),
      { line: 'There is nothing to send.' },
    ],
    [
      () => several.items('notion', undefined, 0),
      { line: 'Inbox can’t read Notion yet.', status: 403 },
    ],
  ] as const) {
    await assert.rejects(ask, refusal)
  }

  await several.send('slack', 'beta', message)
  await setUp({ accounts: ['acme'], reader }).all.send('slack', undefined, message)
  await setUp({ reader }).all.send('slack', undefined, message)
  assert.deepEqual(asked, ['beta', 'acme', undefined])
})

test('history is read back page by page, and goes on from a mark', async () => {
  const since = NOW - 10 * DAY
  const pages: Record<string, number> = { newest: 2, two: 4, three: 12 }
  const marks: (string | null)[] = []
  const { all, slept, log } = setUp({
    reader: {
      pace: 500,
      async page(_, from) {
        marks.push(from)
        if (from === 'gone') throw Object.assign(offline({ name: 'Slack' }), { status: 410 })
        const days = pages[from ?? 'newest'] ?? 0
        return {
          items: [item('old', NOW - days * DAY), item('new', NOW - (days - 1) * DAY)],
          next: from === null ? 'two' : 'three',
        }
      },
    },
  })
  const got: PageBack[] = []
  await all.back('slack', undefined, since, { from: 'gone', page: (page) => void got.push(page) })

  assert.deepEqual(marks, ['gone', null, 'two', 'three'])
  assert.deepEqual(slept, [500, 500, 500])
  assert.deepEqual(
    got.map(({ items, next, about }) => ({ ids: items.map(({ id }) => id), next, about })),
    [
      { ids: ['old', 'new'], next: 'two', about: 10 },
      { ids: ['old', 'new'], next: 'three', about: null },
      { ids: [], next: null, about: null },
    ],
  )
  assert.match(String(log), /^inbox: Slack didn’t take the page a look stopped at/)
})

test('history of an endless service ends after 400 pages, with a mark to go on from', async () => {
  const { all } = setUp({
    reader: { page: async (_, from) => ({ items: [], next: String(Number(from) + 1) }) },
  })
  const nexts: (string | null)[] = []
  await all.back('slack', undefined, 0, { page: ({ next }) => void nexts.push(next) })
  assert.deepEqual({ pages: nexts.length, last: nexts.at(-1) }, { pages: 400, last: '400' })
})

for (const [asked, waits] of [
  [0, [30_000, 30_000, 30_000, 30_000, 30_000]],
  [600, [600_000, 600_000, 600_000, 600_000, 600_000]],
  [601, []],
] as const) {
  test(`a service that asks to wait ${asked} s is asked again ${waits.length} times`, async () => {
    const { all, slept } = setUp({
      reader: {
        async detail() {
          throw slowDown({ name: 'Slack' }, asked)
        },
      },
    })
    await assert.rejects(() => all.detail('slack', undefined, keptItem, []), { status: 429 })
    assert.deepEqual(slept, waits)
  })
}

test('questions about people keep their distance, from the end of the last one', async () => {
  const at: number[] = []
  const { all, clock } = setUp({
    accounts: ['acme', 'beta'],
    reader: {
      async person() {
        at.push(clock.now - NOW)
        clock.now += 300
        return { name: 'Ada' }
      },
    },
  })
  await Promise.all([
    all.person('slack', 'acme', 'U1'),
    all.person('slack', 'beta', 'U1'),
    all.person('slack', 'acme', 'U2'),
  ])
  assert.deepEqual(at, [0, 300, 1300])
})

test('what a reader can’t do is told from what it didn’t find', async () => {
  const able = setUp({
    reader: {
      count: async () => 12.6,
      first: async () => null,
      carried: async () => undefined,
    },
  }).all
  const unable = setUp().all
  const answers = async (all: typeof able) => ({
    count: await all.count('slack', undefined, 0),
    first: await all.first('slack', undefined, keptItem),
    carried: await all.carried('slack', undefined, [keptItem]),
    noneCarried: await all.carried('slack', undefined, []),
  })
  assert.deepEqual(await answers(able), {
    count: 13,
    first: null,
    carried: undefined,
    noneCarried: {},
  })
  assert.deepEqual(await answers(unable), {
    count: null,
    first: undefined,
    carried: undefined,
    noneCarried: undefined,
  })
})

test('WhatsApp’s messages as the Inbox takes them', async () => {
  const message = (more: Partial<WhatsappMessage>): WhatsappMessage => ({
    id: 'c/1',
    chat: '4915@s.whatsapp.net',
    from: '4915@s.whatsapp.net',
    text: 'Hi',
    at: 1,
    came: 1,
    mine: false,
    group: false,
    ...more,
  })
  const recent = [
    message({ name: 'Ada' }),
    message({ mine: true, from: 'me' }),
    message({ chat: 'team@g.us', group: true, from: '77@lid' }),
  ]
  const whatsapp = {
    recent: () => recent,
    nameOf: () => undefined,
    phoneOf: (id: string) => (id.startsWith('4915') ? '+4915' : undefined),
    async send() {
      throw new Error('closed')
    },
  }
  const { all } = setUp({ whatsapp })
  const items = await all.items('whatsapp', undefined, 0)
  assert.deepEqual(
    items.map(({ from, place, link, mine }) => ({ from, place, link, mine })),
    [
      {
        from: { name: 'Ada', handle: '+4915' },
        place: 'Ada',
        link: 'https://wa.me/4915',
        mine: undefined,
      },
      { from: { name: 'You' }, place: 'You', link: 'https://wa.me/4915', mine: true },
      {
        from: { name: 'Someone' },
        place: 'a group',
        link: 'https://web.whatsapp.com/',
        mine: undefined,
      },
    ],
  )
  await assert.rejects(() => all.send('whatsapp', undefined, { thread: 'c', text: 'Hi' }), {
    line: 'WhatsApp isn’t linked right now.',
  })
  const elsewhere = setUp({ whatsapp, via: 'token' }).all
  await assert.rejects(() => elsewhere.items('whatsapp', undefined, 0), {
    line: 'WhatsApp isn’t connected.',
  })
})
