import assert from 'node:assert/strict'
import { test } from 'node:test'
import { ANSWER_BYTES, FACE_BYTES } from '#packages/contracts'
import { testDevice, testList, testPerson } from '../test-home.ts'
import type { Friend } from '../types/friends.ts'
import { phoneFriends } from './phone-friends.ts'

test('a phone gets all friends in one answer, though not every picture', async (t) => {
  const { n } = await testPerson(t, 'ada')
  const friends = Array.from({ length: 120 }, (_, number): Friend => {
    const handle = `friend${number}`
    const device = testDevice('mac')
    const [head] = testList(handle, [device])
    assert.ok(head)
    const pic = `data:image/jpeg;base64,${'A'.repeat(FACE_BYTES)}`.slice(0, FACE_BYTES)
    return { handle, root: device.id, head, how: 'made', since: 1, state: 'pinned', pic }
  })

  const list = phoneFriends(n, { friends, invites: [], me: {}, togetherOf: () => 0 })

  assert.equal(list.friends.length, 120)
  assert.ok(list.friends[0]?.pic && JSON.stringify(list).length < ANSWER_BYTES)
})
