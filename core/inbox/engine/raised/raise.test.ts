import assert from 'node:assert/strict'
import { test } from 'node:test'
import { startInbox } from '../test-inbox.ts'
import { clear, raise } from './raise.ts'

const RENT = { app: 'spaces', key: 'rent', title: 'Pay the rent', open: '#/spaces/home' }

test('an item stays as the person left it until its words change', async (t) => {
  const { inbox, within } = await startInbox(t)
  const again = (more: Partial<typeof RENT> & { text?: string; why?: string; at?: number } = {}) =>
    inbox.items.get(within(() => raise({ ...RENT, ...more })))
  const item = again({ why: 'It is due', at: 5 })
  assert.ok(item)
  assert.deepEqual(
    {
      state: item.state,
      why: item.why,
      reasons: item.reasons,
      rank: item.rank,
      at: item.at,
      kept: item.kept,
    },
    { state: 'new', why: 'It is due.', reasons: ['It is due.'], rank: 0.6, at: 5, kept: true },
  )

  inbox.items.put({ ...item, state: 'done', until: 9, opened: 9 })
  assert.deepEqual(
    { state: again()?.state, opened: again()?.opened, at: again()?.at },
    { state: 'done', opened: 9, at: 5 },
  )
  const changed = again({ text: 'Until Friday' })
  assert.deepEqual(
    { state: changed?.state, opened: changed?.opened, until: changed?.until },
    { state: 'new', opened: undefined, until: undefined },
  )
  assert.ok((changed?.at ?? 0) > 5)

  within(() => clear('spaces', 'rent'))
  assert.equal(inbox.items.count(), 0)
})

for (const [what, more, line] of [
  ['no key', { key: ' ' }, 'An item for Inbox needs its app, a key, a title and where it opens.'],
  [
    'a web address',
    { open: 'https://a.co' },
    'An item for Inbox opens at an address in the window (#/<app>/…).',
  ],
] as const) {
  test(`an item with ${what} is refused`, async (t) => {
    const { inbox, within } = await startInbox(t)
    assert.throws(() => within(() => raise({ ...RENT, ...more })), { line, status: 400 })
    assert.equal(inbox.items.count(), 0)
  })
}
