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

  /** Adds some words below, and answers how far the end is then. */
  const grow = () =>
    page.evaluate(async () => {
      const [thread, words] = ['thread', 'words'].map((id) => document.getElementById(id))
      if (!thread || !words) throw new Error('the page isn’t there')
      words.insertAdjacentHTML('beforeend', '<p style="height: 100px; margin: 0"></p>')
      for (let frames = 0; frames < 3; frames++) await new Promise(requestAnimationFrame)
      return Math.round(thread.scrollHeight - thread.clientHeight - thread.scrollTop)
    })
  const scroll = (by: number) =>
    page.evaluate((by) => document.getElementById('thread')?.scrollBy(0, by), by)

  assert.equal(await grow(), 0)
  await scroll(-500)
  assert.equal(await grow(), 600, 'who scrolled up isn’t moved')
  await scroll(10_000)
  assert.equal(await grow(), 0, 'who comes back reads along')
  await page.locator('summary').evaluate((summary: HTMLElement) => summary.click())
  assert.equal(await grow(), 100, 'what the person opened stays where it is')
})
