import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { MessageShown } from '../views.ts'
import { messageLines } from './message-lines.ts'

test('a message says who wrote it, when and on which day only where that changes', () => {
  const noon = new Date(2026, 4, 12, 12).getTime()
  const message = (from: string, minutes: number, fields: Partial<MessageShown> = {}) =>
    ({
      from,
      at: noon + minutes * 60_000,
      device: { id: from, name: '' },
      ...fields,
    }) as MessageShown
  const notice = { title: 'Tide', text: 'High at six' }
  const lines = messageLines(
    [
      message('ada', -24 * 60),
      message('ada', 0),
      message('ada', 1),
      message('ada', 9),
      message('bob', 10),
      message('bob', 11, { notice }),
    ],
    noon,
  )
  assert.deepEqual(
    lines.map(({ day, isFirst, isLast }) => [day !== undefined, isFirst, isLast]),
    [
      [true, true, true],
      [true, true, false],
      [false, false, true],
      [false, true, true],
      [false, true, true],
      [false, true, true],
    ],
  )
})
