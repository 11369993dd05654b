import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Locator, Page } from 'playwright-core'
import { openWindow } from './open-window.ts'

/** No place on a page is further from another. */
const STEPS = 60

/** Presses Tab until the focus is there. */
async function tabTo(page: Page, place: Locator, key = 'Tab') {
  await place.waitFor()
  for (let step = 0; step < STEPS; step++) {
    if (await place.evaluate((element) => element === document.activeElement)) return
    await page.keyboard.press(key)
  }
  assert.fail(`${place} isn’t reached by ${key}`)
}

test('without a mouse: a message is sent, and its ask is answered', async (t) => {
  const { engine, model, page } = await openWindow(t)
  await engine.ask('POST /spaces', { name: 'Garden' })
  const main = page.getByRole('main')
  const call = { name: 'spaces.delete', args: { space: 'Garden' } }
  model.script({ calls: [{ name: 'call', arguments: call }] }, { text: 'As you like.' })

  await tabTo(page, main.getByRole('textbox', { name: 'Write to Chat' }))
  await page.keyboard.type('Delete the garden')
  await page.keyboard.press('Enter')
  const card = main.getByRole('group', { name: 'Delete the space “Garden”?' })
  await tabTo(page, card.getByRole('button', { name: 'Don’t' }), 'Shift+Tab')
  // A card that has just come takes no press.
  await page.waitForTimeout(300)
  await page.keyboard.press('Enter')
  await main.getByText('As you like.').waitFor()
  assert.deepEqual(await engine.ask('GET /asks'), [])
})
