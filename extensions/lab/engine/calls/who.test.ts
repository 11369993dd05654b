import assert from 'node:assert/strict'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { inEngine } from '#packages/engine'
import { MODEL, testApp } from '#packages/engine/test-app.ts'
import { mark } from '../places/sessions.ts'
import { lab } from '../state/lab.ts'
import { spentOn, spentToday } from './spending.ts'
import { choose, headerOf, pillOf } from './who.ts'

test('who thinks is written down, and what turns cost is counted', async (t) => {
  const home = mkdtempSync(join(tmpdir(), 'lab-who-'))
  const { e } = await testApp(t, join(import.meta.dirname, '../..'), { home })
  t.after(() => rmSync(home, { recursive: true, force: true }))
  inEngine(e, () => {
    const first = choose('tool:python', { model: MODEL })
    assert.equal(first.changed, false)
    assert.deepEqual(pillOf('tool:python')?.by, first.by)
    const second = choose('tool:python')
    assert.deepEqual([second.words, second.changed], [first.words, false])
    assert.equal(choose('tool:python', { effort: 'low' }).by.effort, 'low')
    assert.throws(() => choose('tool:python', { model: 'none at all' }), { status: 400 })
    assert.equal(
      headerOf('Claude Code · Opus, on your plan'),
      'Lab · Claude Code · Opus · on your plan',
    )

    for (const dollars of [0.25, -1, 'much', 0.5] as number[]) {
      mark('rain', 'lab.end', '1 s', { tone: 'done', secs: 1, dollars })
    }
    mark('sun', 'lab.end', '1 s', { tone: 'done', secs: 1, dollars: 1 })
    assert.equal(spentOn('rain').line, '$0.75 so far · 0 s')
    assert.equal(spentToday().dollars, 1.75)
    assert.equal(spentToday(lab().now() + 2 * 86_400_000).dollars, 0)
  })
})
