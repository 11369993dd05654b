import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { QueryObserver } from '@tanstack/react-query'
import type { EngineEvent } from '#packages/contracts'
import { keptViews } from './views.ts'

const SETUP: EngineEvent = { kind: 'setup' }

/** A view on screen, read by hand: `answer` ends the reading that is under way. */
function watchedView(t: TestContext) {
  const views = keptViews()
  const readings: ((view: string) => void)[] = []
  const observer = new QueryObserver<string>(views.client, {
    queryKey: ['view', '/setup'],
    queryFn: () => new Promise((answer) => readings.push(answer)),
    meta: { hears: ({ kind }) => kind === 'setup' },
  })
  const leave = observer.subscribe(() => {})
  t.after(() => {
    leave()
    views.client.clear()
  })
  return {
    views,
    leave,
    observer,
    readings,
    async answer(view: string) {
      readings.at(-1)?.(view)
      await new Promise(setImmediate)
    },
  }
}

test('what changes while a view is read is read once more, however often it changed', async (t) => {
  const { views, observer, readings, answer } = watchedView(t)
  for (let i = 0; i < 5; i++) views.hear([{ kind: 'signals' }, SETUP])
  assert.equal(readings.length, 1)
  await answer('old')
  assert.deepEqual(
    { view: observer.getCurrentResult().data, readings: readings.length },
    { view: 'old', readings: 2 },
  )
  await answer('new')
  assert.deepEqual(
    { view: observer.getCurrentResult().data, readings: readings.length },
    { view: 'new', readings: 2 },
  )

  views.hear([{ kind: 'signals' }])
  assert.equal(readings.length, 2, 'another’s event')
  views.hear()
  assert.equal(readings.length, 3, 'nobody listened for a while')
})

test('a view that left the screen is read when it is back, not before', async (t) => {
  const { views, leave, observer, readings, answer } = watchedView(t)
  await answer('old')
  leave()
  views.hear([SETUP])
  views.hear()
  assert.equal(readings.length, 1)
  t.after(observer.subscribe(() => {}))
  assert.deepEqual(
    { view: observer.getCurrentResult().data, readings: readings.length },
    { view: 'old', readings: 2 },
  )
})

test('a view that left the screen while it was read is read again when it is back', async (t) => {
  const { views, leave, observer, readings, answer } = watchedView(t)
  leave()
  views.hear([SETUP])
  await answer('old')
  t.after(observer.subscribe(() => {}))
  assert.equal(readings.length, 2)
})
