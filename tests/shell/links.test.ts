import assert from 'node:assert/strict'
import { test } from 'node:test'
import { openShell } from './open-shell.ts'

const linkTo = (handle: string) => `thetessary://i/${handle}#${'a'.repeat(22)}.${'0'.repeat(32)}`

test('a link of another program waits for the window, which takes the last one, once', async (t) => {
  const shell = await openShell(t, {}, { args: ['--flag', linkTo('ada')] })
  const take = () => shell.ask('tessary:take-link')
  assert.deepEqual([await take(), await take()], [linkTo('ada'), null])

  await shell.door()
  const { sent } = shell.appWindow()
  sent.length = 0
  shell.tell('open-url', linkTo('bob'))
  shell.tell('open-url', 'thetessary://i/nobody')
  shell.tell('second-instance', ['app', linkTo('eve')])
  assert.deepEqual(sent, [['tessary:link-waiting'], ['tessary:link-waiting']])
  assert.deepEqual([await take(), await take()], [linkTo('eve'), null])

  // Without a window a new one is opened, which takes the link by itself.
  const before = shell.appWindow()
  before.destroy()
  shell.tell('second-instance', ['app', linkTo('ada')])
  assert.notEqual(shell.appWindow(), before)
  assert.deepEqual(shell.appWindow().sent, [])
  assert.equal(await take(), linkTo('ada'))
})
