import assert from 'node:assert/strict'
import { test } from 'node:test'
import { openWindow } from './open-window.ts'

test('an ask waits in its chat and at the rail’s foot, and goes everywhere once it is answered', async (t) => {
  const { engine, model, page } = await openWindow(t)
  await engine.ask('POST /spaces', { name: 'Garden' })
  const main = page.getByRole('main')
  const args = { name: 'spaces.delete', args: { space: 'Garden' } }
  model.script({ calls: [{ name: 'call', arguments: args }] }, { text: 'As you like.' })
  await main.getByRole('textbox', { name: 'Write to Chat' }).fill('Delete the garden')
  await main.getByRole('button', { name: 'Send' }).click()
  const card = { name: 'Delete the space “Garden”?' }
  await main.getByRole('group', card).waitFor()

  await page.getByRole('link', { name: 'Logs' }).click()
  const waiting = page.getByRole('button', { name: '1 waiting for you' })
  await waiting.click()
  const answer = page.getByRole('group', card).getByRole('button', { name: 'Don’t' })
  await answer.waitFor()
  // A card that has just come takes no press.
  await page.waitForTimeout(300)
  await answer.click()
  await page.getByText('You said no.').waitFor()
  assert.deepEqual(await engine.ask('GET /asks'), [])
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'waiting for you' }).waitFor({ state: 'detached' })

  await page.goBack()
  await main.getByText('As you like.').waitFor()
  assert.equal(await page.getByRole('group', card).count(), 0)
})
