import assert from 'node:assert/strict'
import { test } from 'node:test'
import { IdPairs } from './id-pairs.ts'

const RECORDED = 'run-mfx2k9qa4f09c1'
const OURS = 'run-mhx2k9qa77aa01'
const OUR_JOB = 'job-mhx2k9qb123'

test('recorded answers name this run’s ids', () => {
  const pairs = new IdPairs()
  assert.equal(pairs.echo(RECORDED), RECORDED)
  assert.equal(pairs.pair({ a: OURS, b: OUR_JOB }, { a: 'run-<t>4f09c1', b: 'job-<t>abc' }), true)
  assert.equal(pairs.pair({ a: OURS }, { a: 'run-<t>4f09c1' }), false, 'nothing new')
  // Its first eight letters are no time of these years.
  assert.equal(pairs.echo(`${RECORDED}/x run-background`), `${OURS}/x run-background`)

  const other = new IdPairs()
  other.merge(JSON.parse(JSON.stringify(pairs)))
  assert.equal(other.size, 2)
  assert.equal(other.echo('job-mfx2k9qbabc'), OUR_JOB)
  other.merge({ whole: [[RECORDED, 'run-later']] })
  assert.equal(other.echo(RECORDED), 'run-later', 'a whole id goes before its tail')
})

for (const [why, now, recorded] of [
  ['other counts', [OURS, OUR_JOB], [RECORDED, 'job-<t>abc', 'job-<t>abd']],
  ['another prefix', [OURS, OUR_JOB], [RECORDED, 'ask-<t>abc']],
  ['ids without a tail', [OURS], ['run-<t><id>']],
  ['ids without a time', ['run-<t>77aa01'], [RECORDED]],
  ['the same id', [OURS], [OURS]],
] as const) {
  test(`nothing is paired for ${why}`, () => {
    const pairs = new IdPairs()
    assert.equal(pairs.pair(now, recorded), false)
    assert.equal(pairs.size, 0)
  })
}
