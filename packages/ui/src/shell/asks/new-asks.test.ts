import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Ask } from '#packages/contracts'
import { newAsks, withoutShown } from './new-asks.ts'

const ask = (id: string): Ask => ({ id, at: 0, app: '', title: id, answers: [], state: 'waiting' })
const [OLD, MERGE, MAIL, HERE] = ['old', 'merge', 'mail', 'here'].map(ask) as [Ask, Ask, Ask, Ask]

test('new asks show themselves one after another, unless they were seen or laid aside', () => {
  const opened = newAsks(undefined, [OLD], [])
  assert.equal(opened.shown, undefined, 'it waited before the window was opened')

  const one = newAsks(opened, [OLD, HERE, MERGE, MAIL], ['here'])
  assert.equal(one.shown, MERGE)
  const answered = newAsks(one, [OLD, HERE, MAIL], [])
  assert.equal(answered.shown, MERGE, 'it still says what came of it')

  const next = withoutShown(answered, [OLD, HERE, MAIL])
  assert.equal(next.shown, MAIL)
  const aside = withoutShown(next, [OLD, HERE, MAIL])
  assert.equal(aside.shown, undefined, 'its work went off the screen, but the person saw it')
  assert.equal(newAsks(newAsks(aside, [], []), [MAIL], []).shown, MAIL, 'asked again')
})
