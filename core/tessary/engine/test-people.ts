import { testDevice, testList } from './test-home.ts'
import type { KeptMessage } from './types/chats.ts'
import type { Friend } from './types/friends.ts'

/** A friend both ways, with a list of one computer that nobody answers for. */
export function testFriend(handle: string, more: Partial<Friend> = {}): Friend {
  const device = testDevice('mac')
  const [head] = testList(handle, [device])
  if (!head) throw new Error('a list has a head')
  return { handle, root: device.id, head, how: 'made', since: 1, state: 'pinned', ...more }
}

/** A message as a chat keeps it, unsigned. */
export function testMessage(id: string, at: number, words = id): KeptMessage {
  const rec = {
    v: 1 as const,
    id,
    from: 'ada',
    device: 'd',
    to: 'ada',
    at,
    words,
    nonce: '',
    sig: '',
  }
  return { rec, got: at }
}
