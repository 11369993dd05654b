import assert from 'node:assert/strict'
import { existsSync, utimesSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { setImmediate } from 'node:timers/promises'
import { testDesign } from '../test-design.ts'
import { writeIn } from '../test-folder.ts'
import { keptShots, readShot } from './kept-shots.ts'

test('pictures that nobody asked for in two months go', { timeout: 20_000 }, async (t) => {
  const { here } = await testDesign(t)
  t.mock.timers.enable({ apis: ['setTimeout'] })
  const { folder } = here(keptShots)
  const longAgo = Date.now() / 1000 - 61 * 86_400
  const [unused, asked, last] = ['unused.png', 'asked.png', 'last/unused.png'].map((name) => {
    writeIn(folder, name, 'A picture')
    utimesSync(join(folder, name), longAgo, longAgo)
    return join(folder, name)
  }) as [string, string, string]
  readShot(asked)

  t.mock.timers.tick(60_000)
  while (existsSync(unused) || existsSync(last)) await setImmediate()
  assert.ok(existsSync(asked))
})
