import assert from 'node:assert/strict'
import { test } from 'node:test'
import { openShell } from './open-shell.ts'

const linkTo = (handle: string) => `thetessary://i/${handle}#${'a'.repeat(22)}.${'0'.repeat(32)}`

test('a link of another program waits for the window, which opens it once', async (t) => {
  const shell = await openShell(t, {}, { args: ['--flag', linkTo('ada')] })
  const opened = async () => (await shell.page()).waitForURL(/#\/tessary\/add$/)
  const elsewhere = async () =>
    (await shell.page()).evaluate(() => {
      location.hash = '#/chat'
    })
  await opened()
  assert.equal(await shell.ask('tessary:take-link'), null)

  await elsewhere()
  const { sent } = shell.appWindow()
  sent.length = 0
  shell.tell('open-url', 'thetessary://i/nobody')
  shell.tell('second-instance', ['app', linkTo('eve')])
  assert.deepEqual(sent, [['tessary:link-waiting']])
  await opened()

  // Without a window a new one is opened, which takes the link by itself.
  const before = shell.appWindow()
  before.destroy()
  shell.tell('second-instance', ['app', linkTo('ada')])
  assert.notEqual(shell.appWindow(), before)
  assert.deepEqual(shell.appWindow().sent, [])
  await opened()
})
