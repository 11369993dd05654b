import assert from 'node:assert/strict'
import { test } from 'node:test'
import { pageRest } from './page-rest.ts'

test('a page rests once it was hidden for a while, until it is seen', async (t) => {
  t.mock.timers.enable({ apis: ['setTimeout'] })
  const page = Object.assign(new EventTarget(), { hidden: false })
  Object.assign(globalThis, { document: page })
  t.after(() => Object.assign(globalThis, { document: undefined }))
  const show = (shown: boolean) => {
    page.hidden = !shown
    page.dispatchEvent(new Event('visibilitychange'))
  }
  let rests = 0
  const rest = pageRest(() => rests++)

  show(false)
  t.mock.timers.tick(29_000)
  show(true)
  t.mock.timers.tick(60_000)
  assert.deepEqual({ rests, resting: rest.resting() }, { rests: 0, resting: false })

  show(false)
  t.mock.timers.tick(30_000)
  assert.deepEqual({ rests, resting: rest.resting() }, { rests: 1, resting: true })
  const over = rest.over()
  show(true)
  await over
  assert.equal(rest.resting(), false)
})
