import assert from 'node:assert/strict'
import { test } from 'node:test'
import { codingHelpers } from './coding-helpers.ts'

const { drivers } = codingHelpers({ home: '/nowhere', env: { PATH: '' } })

for (const [helper, driver] of Object.entries(drivers)) {
  test(`${helper} is the tapped program, and isn’t there while the tap has none`, (t) => {
    t.after(() => driver.useTap())
    const own = driver.where()
    driver.useTap({ bin: '/played' })
    const played = driver.where()
    driver.useTap({ bin: '' })
    const none = driver.where()
    driver.useTap({ onLine() {} })
    assert.deepEqual(
      { played, none, heard: driver.where() },
      { played: '/played', none: undefined, heard: own },
    )
  })
}
