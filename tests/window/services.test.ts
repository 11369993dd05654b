import assert from 'node:assert/strict'
import { join } from 'node:path'
import { test } from 'node:test'
import { playedGog } from '../fakes/gog.ts'
import { messageOf } from '../fakes/google.ts'
import { openWindow } from './open-window.ts'

test('a mail is answered to everyone from its own view', async (t) => {
  const gog = playedGog(t)
  const at = Date.now() - 3_600_000
  const mail = { id: 'm1', threadId: 't1', from: 'Grace Hopper <grace@example.com>' }
  const internalDateIso = new Date(at).toISOString()
  gog.says('gmail messages search', {
    messages: [{ ...mail, internalDateIso, subject: 'Tea', body: 'At four?' }],
  })
  const headers = { To: 'ada@example.com, Alan <alan@example.com>' }
  const messages = [messageOf({ id: 'm1', thread: 't1', at, text: 'At four?', headers })]
  gog.says('gmail thread get t1', { thread: { id: 't1', messages } })
  gog.says('gmail labels list', {})
  gog.says('gmail send', { messageId: 'm2', threadId: 't1' })
  gog.says('calendar events', {})
  const { engine, page } = await openWindow(t, { env: { TESSARY_GOG: gog.path } })
  await engine.ask('POST /inbox/look')
  await page.goto(`${engine.page}#/inbox/new`)
  await page.getByRole('main').getByRole('link', { name: 'At four?' }).click()
  await page.getByRole('button', { name: 'Reply to all' }).click()
  const sheet = page.getByRole('dialog', { name: 'Reply to all' })
  await sheet.getByText('Goes to Grace Hopper <grace@example.com>').waitFor()
  await sheet.getByLabel('Your reply').fill('Gladly.')
  gog.starts()
  await sheet.getByRole('button', { name: 'Send' }).click()
  await page.getByText('Sent to Grace Hopper').waitFor()
  const sent = gog.starts().filter(({ args }) => args.includes('send'))
  assert.deepEqual(
    sent.map(({ input }) => input),
    ['Gladly.'],
  )
})

test('WhatsApp shows its code until the phone has scanned it', async (t) => {
  const library = join(import.meta.dirname, '../fakes/whatsapp-library.ts')
  const { engine, page } = await openWindow(t, {
    env: {
      NODE_OPTIONS: `--import ${library}`,
      TESSARY_SECRETS_KEY: 'a key of thirty-two letters or more',
    },
  })
  const main = page.getByRole('main')
  await page.goto(`${engine.page}#/settings/accounts/whatsapp/connect`)
  await main.getByRole('button', { name: 'Show the code' }).click()
  await main.getByRole('img', { name: 'The code to scan with WhatsApp' }).waitFor()
  await main.getByText('Ada (+4915)').waitFor()
})
