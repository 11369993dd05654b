import assert from 'node:assert/strict'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { transformSync } from 'esbuild'
import { chromium } from 'playwright-core'

const PAGE = `
  <div id="thread" style="height: 300px; overflow: auto">
    <div id="words"><p style="height: 2000px"></p><details><summary>Steps</summary></details></div>
  </div>`

test('a thread stays at its end while the person is there', async (t) => {
  const { TESSARY_CHROME: executablePath } = process.env
  const browser = await chromium.launch({ executablePath, args: ['--no-sandbox'] })
  t.after(() => browser.close())
  const page = await browser.newPage()
  await page.setContent(PAGE)
  const source = readFileSync(join(import.meta.dirname, 'keep-end.ts'), 'utf8')
  const { code } = transformSync(source, { loader: 'ts', format: 'iife', globalName: 'end' })
  await page.addScriptTag({ content: `${code}\nend.keepEnd(document.getElementById('thread'))` })

  /** Scrolls, then adds some words below, and answers how far the end is after that. */
  const grow = (scrolledBy = 0) =>
    page.evaluate(async (scrolledBy) => {
      const [thread, words] = ['thread', 'words'].map((id) => document.getElementById(id))
      if (!thread || !words) throw new Error('the page isn’t there')
      const frames = async () => {
        for (let drawn = 0; drawn < 3; drawn++) await new Promise(requestAnimationFrame)
      }
      thread.scrollBy(0, scrolledBy)
      await frames()
      words.insertAdjacentHTML('beforeend', '<p style="height: 100px; margin: 0"></p>')
      await frames()
      return Math.round(thread.scrollHeight - thread.clientHeight - thread.scrollTop)
    }, scrolledBy)

  assert.equal(await grow(), 0)
  assert.equal(await grow(-500), 600, 'who scrolled up isn’t moved')
  assert.equal(await grow(10_000), 0, 'who comes back reads along')
  await page.locator('summary').evaluate((summary: HTMLElement) => summary.click())
  assert.equal(await grow(), 100, 'what the person opened stays where it is')
})
