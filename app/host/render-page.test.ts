import assert from 'node:assert/strict'
import { EventEmitter } from 'node:events'
import { test } from 'node:test'
import { inTurn } from '#packages/contracts'
import type { Platform } from '../platform/types.ts'
import { renderPage } from './render-page.ts'

const ABORTED = "ERR_ABORTED (-3) loading 'https://a.example/'"

/** A window whose first page goes on to another one while it loads, or hands out a file. */
function shellOf(goesOn: boolean) {
  const events = new EventEmitter()
  let address = ''
  const arriveAt = (place: string, status: number) => {
    address = place
    events.emit('navigated', place, status)
  }
  const window = {
    on: (event: string, hear: () => void) => void events.on(event, hear),
    async load(place: string) {
      if (goesOn) arriveAt(place, 200)
      throw new Error(ABORTED)
    },
    async run() {
      if (address === 'https://a.example/') arriveAt('https://a.example/next', 404)
      return '<html></html>'
    },
    address: () => address,
    mute() {},
    destroy() {},
  }
  const session = () => ({ setPermissions() {}, refuseDownloads() {} })
  const platform = { makeWindow: () => window, session } as unknown as Platform
  return { platform, sessions: new Set<string>(), renderInTurn: inTurn() }
}

test('a page that leads on by a script is rendered where it led', async () => {
  assert.deepEqual(await renderPage(shellOf(true), { url: 'https://a.example/' }), {
    url: 'https://a.example/next',
    status: 404,
    html: '<html></html>',
  })
  await assert.rejects(renderPage(shellOf(false), { url: 'https://a.example/' }), {
    message: ABORTED,
  })
})
