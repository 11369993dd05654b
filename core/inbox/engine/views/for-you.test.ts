import assert from 'node:assert/strict'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { messageOf, startInbox } from '../test-inbox.ts'
import type { InboxItem } from '../types.ts'
import { forYouBy, markForYou, unmarkForYou } from './for-you.ts'
import { oldRowsOnce } from './old-for-you.ts'

test('a message is in For You once, with its first time and its last words', async (t) => {
  const { within, inbox } = await startInbox(t)
  within(() => {
    const { id } = inbox.items.put(messageOf({ id: 'm-1' }))
    const mark = (why?: string) => markForYou(inbox.items.get(id) as InboxItem, 'au-1', why)
    assert.deepEqual(mark(), { same: false, open: '#/inbox/items/m-1' })
    const first = inbox.items.get(id)?.foryou?.at
    assert.equal(mark(' ').same, true)
    assert.equal(mark(`It’s\n\n${'long '.repeat(80)}`).same, false)
    const { why = '', at } = inbox.items.get(id)?.foryou ?? {}
    assert.deepEqual([why.length, why.slice(0, 9), at], [300, 'It’s long', first])

    assert.deepEqual(
      ['au-1', 'you'].map((by) => forYouBy(by).length),
      [1, 0],
    )
    unmarkForYou(forYouBy('au-1'))
    assert.deepEqual(inbox.items.get(id), messageOf({ id: 'm-1' }))
  })
})

test('the old lines of automations move to their messages, once', async (t) => {
  const home = mkdtempSync(join(tmpdir(), 'inbox-'))
  t.after(() => rmSync(home, { recursive: true }))
  const { e, within, inbox } = await startInbox(t, {}, { home })
  within(() => {
    oldRowsOnce(() => true)
    const { data } = e.store.db
    data.exec('create table inbox_for_you (id text primary key, json text not null)')
    const old = (item: string, more: object) => {
      const row = { item, automation: { id: 'au-1' }, line: 'A line', at: 5, ...more }
      data.prepare('insert into inbox_for_you values (?, ?)').run(item, JSON.stringify(row))
      inbox.items.put(messageOf({ id: item }))
    }
    old('m-1', { why: 'Because' })
    old('m-2', {})
    old('m-3', { done: 1 })
    old('m-4', { host: 'spaces' })
    old('m-5', { automation: { id: 'gone' } })
    old('m-6', { automation: null })
    for (let time = 0; time < 2; time++) oldRowsOnce((id) => id === 'au-1')
    assert.deepEqual(
      forYouBy('au-1').map(({ id, foryou }) => [id, foryou]),
      [
        ['m-1', { by: 'au-1', why: 'Because', at: 5 }],
        ['m-2', { by: 'au-1', why: 'A line', at: 5 }],
      ],
    )
    assert.deepEqual(e.store.dropStray(['inbox_for_you']), [])
  })
})
