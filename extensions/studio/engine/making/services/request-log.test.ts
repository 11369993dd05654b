import assert from 'node:assert/strict'
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { studio } from '../../state/studio.ts'
import { scrub } from './log/scrub.ts'
import { aiLog, withRunLog } from './request-log.ts'
import { testServices } from './test-services.ts'

for (const [value, clean] of [
  [`data:image/png;base64,${'A'.repeat(4000)}`, '[image/png data URL, 3000 bytes]'],
  ['B'.repeat(400), '[base64, 300 bytes]'],
  ['https://x.example/a.mp4?sig=1', 'https://x.example/a.mp4?[query removed]'],
  [
    'Can’t read "https://x.example/a.mp4?sig=1&key=2", nor https://y.example/?a=b!',
    'Can’t read "https://x.example/a.mp4?[query removed]", nor https://y.example/?[query removed]',
  ],
  ['é'.repeat(4001), `${'é'.repeat(4000)}…[4001 chars]`],
  [{ apiKey: 'x', Authorization: 'y', keys: [{ secret: 1, n: 2 }] }, { keys: [{ n: 2 }] }],
] as const) {
  test(`the log has ${JSON.stringify(clean).slice(0, 60)}`, () => {
    assert.deepEqual(scrub(value), clean)
  })
}

test('a line tells whose work it was, and old days go', async (t) => {
  const { here } = await testServices(t)
  const { logs } = here(() => studio().dirs)
  const dayBefore = (days: number) =>
    `studio-requests-${new Date(Date.now() - days * 86_400_000).toISOString().slice(0, 10)}.jsonl`
  for (const name of [dayBefore(30), dayBefore(31), 'engine-2020-01-01.jsonl']) {
    writeFileSync(join(logs, name), '')
  }
  await here(() => withRunLog('rq-1', async () => aiLog('request', { to: 'openrouter', key: 'x' })))
  const names = readdirSync(logs).filter((name) => name.endsWith('.jsonl'))
  assert.deepEqual(names.toSorted(), ['engine-2020-01-01.jsonl', dayBefore(30), dayBefore(0)])
  const { at, ...line } = JSON.parse(readFileSync(join(logs, dayBefore(0)), 'utf8'))
  assert.deepEqual(line, { run: 'rq-1', event: 'request', to: 'openrouter' })
  assert.ok(Date.parse(at))
})

test('without an engine in hand nothing is written, and nothing fails', () => {
  aiLog('request', { to: 'runware' })
})
