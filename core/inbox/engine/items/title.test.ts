import assert from 'node:assert/strict'
import { test } from 'node:test'
import { messageOf } from '../test-inbox.ts'
import type { InboxItem } from '../types.ts'
import { titleOf } from './title.ts'

const LONG = 'word '.repeat(24).trim()

const cases: [Partial<InboxItem>, string, string][] = [
  [{ subject: `${LONG}. More`, text: 'Hi.' }, `${LONG}. More`, 'a subject is never cut'],
  [{ text: ' The  build\nof v1.2 broke! Who looks?' }, 'The build of v1.2 broke!', 'one sentence'],
  [{ text: LONG }, `${'word '.repeat(17).trim()}…`, 'a long one ends with a whole word'],
  [{ text: 'x'.repeat(120) }, `${'x'.repeat(88)}…`, 'a long word is cut'],
  [{ text: `x${'😀'.repeat(60)}` }, `x${'😀'.repeat(43)}…`, 'no character is cut in two'],
  [{ text: '@ann, ask (@Łukasz) or a@b.co @ 5' }, 'ann, ask (Łukasz) or a@b.co @ 5', 'people'],
]

for (const [item, title, why] of cases) {
  test(`a title: ${why}`, () => assert.equal(titleOf(messageOf(item)), title))
}
