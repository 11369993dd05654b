import assert from 'node:assert/strict'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TestContext } from 'node:test'
import { codingHelpers } from './coding-helpers.ts'
import type { HelperEvent, HelperId, HelperOptions } from './types.ts'

/** For tests: a real driver with the program that `put` puts into its home, and a folder to work in. */
export function testDriver<Program>(
  t: TestContext,
  helper: HelperId,
  put: (home: string) => Program,
) {
  const home = mkdtempSync(join(tmpdir(), `${helper}-`))
  const program = put(home)
  const helpers = codingHelpers({ home })
  const driver = helpers.drivers[helper]
  assert.ok(driver)
  t.after(() => {
    helpers.stop()
    rmSync(home, { recursive: true, maxRetries: 5 })
  })

  const events: HelperEvent[] = []
  const hearers: ((event: HelperEvent) => void)[] = []
  const options: HelperOptions = {
    folder: home,
    onEvent(event) {
      events.push(event)
      for (const hear of hearers) hear(event)
    },
  }
  return {
    driver,
    stop: helpers.stop,
    program,
    events,
    options,
    /** The first event that is so, also one that comes later. */
    event(is: (event: HelperEvent) => boolean) {
      return new Promise<HelperEvent>((resolve) => {
        const earlier = events.find(is)
        if (earlier) resolve(earlier)
        hearers.push((event) => is(event) && resolve(event))
      })
    },
    kinds: () => events.map(({ kind }) => kind),
    notes: () => events.flatMap((event) => (event.kind === 'note' ? event.text : [])),
  }
}

export const step = (state: string) => (event: HelperEvent) =>
  event.kind === 'step' && event.state === state
