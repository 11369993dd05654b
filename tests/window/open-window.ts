import assert from 'node:assert/strict'
import type { TestContext } from 'node:test'
import { openaiServer } from '../fakes/openai-server.ts'
import { scratchHome } from '../scratch-home.ts'
import { openBrowser } from './browser.ts'
import { windowEngine } from './window-engine.ts'

/** What isn’t seen by then won’t be. */
const LATE_MS = 60_000

/**
 * A Chrome at the window of a running engine. The person has their own model server, “My Box”, unless
 * they come for the first time.
 *
 *     const { page, model } = await openWindow(t)
 *     model.script({ text: 'Hello.' })
 *     await page.getByRole('textbox', { name: 'Write to Chat' }).fill('hi')
 */
export async function openWindow(
  t: TestContext,
  { isNew = false, home = scratchHome(), env = {} } = {},
) {
  const page = await newPage(t)
  const model = await openaiServer()
  t.after(model.close)
  const engine = await windowEngine(home, env)
  t.after(engine.stop)
  if (!isNew) {
    const box = { address: model.address, name: 'My Box' }
    await engine.ask('POST /settings/providers/address/connect', box)
  }

  const failures: Error[] = []
  page.on('pageerror', (error) => failures.push(error))
  // Last: what ends after a failure wouldn’t.
  t.after(() => assert.deepEqual(failures, [], 'a script on the page failed'))
  await page.goto(engine.link)
  return { home, engine, model, page }
}

/** A page in a Chrome of its own. A test that fails tells what was on it. */
export async function newPage(t: TestContext) {
  const browser = await openBrowser()
  const page = await browser.newPage({ viewport: { width: 1440, height: 900 } })
  page.setDefaultTimeout(LATE_MS)
  t.after(async () => {
    if (!Reflect.get(t, 'passed'))
      t.diagnostic(`${page.url()}\n${await page.locator('body').ariaSnapshot()}`)
    await browser.close()
  })
  return page
}
