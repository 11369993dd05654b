import assert from 'node:assert/strict'
import { test } from 'node:test'
import { engine, inEngine } from '#packages/engine'
import { MANY_FILES_EVERY } from '../types/numbers.ts'
import { itemNews } from './item-news.ts'
import { changed } from './studio.ts'

test('while hundreds are read in, the window hears of them together', (t) => {
  t.mock.timers.enable({ apis: ['setTimeout'] })
  const e = engine({ memory: true, quiet: true })
  t.after(() => e.close())
  const heard: string[] = []
  e.events.subscribe(({ events }) => {
    for (const event of events) heard.push('id' in event ? String(event.id) : 'all')
  })
  function tell(...ids: string[]) {
    for (const id of ids) changed('items', id)
    // The engine sends what is told a moment later.
    for (const ms of [MANY_FILES_EVERY, 1000]) t.mock.timers.tick(ms)
    return heard.splice(0)
  }

  inEngine(e, () => {
    const news = itemNews()
    assert.deepEqual(tell('it-1', 'it-2'), ['it-1', 'it-2'])
    news.areMany = () => true
    // At once, and after a while for what came since.
    assert.deepEqual(tell('it-1', 'it-2', 'it-3'), ['all', 'all'])
    news.areMany = () => false
    assert.deepEqual(tell('it-4', 'it-5'), ['all'])
    assert.deepEqual(tell('it-4', 'it-5'), ['it-4', 'it-5'])
  })
})
