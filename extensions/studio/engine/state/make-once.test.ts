import assert from 'node:assert/strict'
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { engine, inEngine } from '#packages/engine'
import { madeOnce } from './make-once.ts'

test('two who ask at once get one making, what is too old is made again, and a failed one leaves nothing', async (t) => {
  const folder = mkdtempSync(join(tmpdir(), 'studio-once-'))
  const e = engine({ memory: true, quiet: true })
  t.after(() => {
    e.close()
    rmSync(folder, { recursive: true, force: true })
  })
  const strip = join(folder, 'strip.jpg')
  let times = 0
  const make = async (out: string) => writeFileSync(out, `made ${++times}`)
  const half = async (out: string) => {
    writeFileSync(out, 'half')
    throw new Error('killed')
  }

  await inEngine(e, async () => {
    await assert.rejects(madeOnce(strip, half), /killed/)
    assert.deepEqual(readdirSync(folder), [])
    await Promise.all([madeOnce(strip, make), madeOnce(strip, make)])
    await madeOnce(strip, make)
  })
  assert.equal(readFileSync(strip, 'utf8'), 'made 1')
  await inEngine(e, () => madeOnce(strip, make, statSync(strip).mtimeMs + 1))
  assert.equal(readFileSync(strip, 'utf8'), 'made 2')
  assert.deepEqual(readdirSync(folder), ['strip.jpg'])
})
