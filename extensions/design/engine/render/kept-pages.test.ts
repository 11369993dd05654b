import assert from 'node:assert/strict'
import { test } from 'node:test'
import { testFolder, writeIn } from '../test-folder.ts'
import { pagesIn } from './kept-pages.ts'
import { testRenderer } from './test-renderer.ts'

test('pages are drawn anew when the design changes, and only so much of them', async (t) => {
  const source = (words: string) => `export default ({ state }) => <p>{state || '${words}'}</p>`
  const dir = testFolder(t, { 'src/screens/Home.tsx': source('Tea') })
  const inRenderer = testRenderer(t)
  const look = (most?: number) =>
    inRenderer(async () => {
      const { page, keep } = pagesIn(dir, 'desktop', 'light', most)
      const home = { id: 'home', title: 'Home' }
      const pages = [await page(home), await page({ ...home, state: 'empty' })]
      keep()
      return pages
    })

  const first = await look()
  assert.match(first[1]?.html ?? '', /empty<\/p>/)
  const again = await look()
  assert.ok(again.every((page, index) => page === first[index]))

  writeIn(dir, 'src/screens/Home.tsx', source('Coffee'))
  const [home, rest] = await look(10)
  assert.match(home?.html ?? '', /Coffee<\/p>/)
  assert.equal(rest?.error, 'Home didn’t draw: it draws more than a page can hold.')
})
