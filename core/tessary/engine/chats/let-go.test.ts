import assert from 'node:assert/strict'
import { test } from 'node:test'
import { headOf } from '#packages/contracts/tessary-crypto.ts'
import { putFriend } from '../friends/records.ts'
import { testDevice, testList, testPerson } from '../test-home.ts'
import { messagesOf, owedTo } from './kept/kept-chats.ts'
import { letGoCopies } from './let-go.ts'

test('words that no device of a friend’s got go to the one that replaced them', async (t) => {
  const { n, ask } = await testPerson(t, 'ada')
  const [computer, phone, next] = [testDevice('mac'), testDevice(), testDevice('mac')]
  const holdBob = (...devices: (typeof computer)[]) => {
    const head = headOf(testList('bob', devices.slice(0, 1), devices))
    assert.ok(head)
    putFriend(n, { handle: 'bob', root: computer.id, head, how: 'made', since: 1, state: 'pinned' })
  }
  holdBob(computer, phone)
  await ask('POST /tessary/chats/bob/say', { words: 'Are you well?' })
  const ids = messagesOf(n, 'bob').map(({ rec }) => rec.id)

  holdBob(computer)
  letGoCopies(n, [phone.id])
  const still = owedTo(n, computer.id)
  holdBob(next)
  letGoCopies(n, [computer.id])
  assert.deepEqual(
    { still, old: owedTo(n, computer.id), next: owedTo(n, next.id) },
    { still: ids, old: [], next: ids },
  )
})
