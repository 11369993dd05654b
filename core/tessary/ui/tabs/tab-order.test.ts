import assert from 'node:assert/strict'
import { test } from 'node:test'
import { withoutTab, withTab } from './tab-order.ts'

test('a tab opens once, and closing it leads to the one beside it', () => {
  const tabs = { tabs: ['self', 'friend:ada', 'friend:bob'], front: 'friend:ada' }
  assert.deepEqual(withTab(tabs, 'self'), { ...tabs, front: 'self' })
  assert.deepEqual(withTab(tabs, 'friend:cleo').tabs.at(-1), 'friend:cleo')
  const closed = ['friend:ada', 'friend:bob', 'self'].map((tab) => withoutTab(tabs, tab).front)
  assert.deepEqual(closed, ['friend:bob', 'friend:ada', 'friend:ada'])
  assert.equal(withoutTab({ ...tabs, front: 'friend:bob' }, 'friend:bob').front, 'friend:ada')
  assert.equal(withoutTab({ tabs: ['self'], front: 'self' }, 'self').front, null)
})
