import assert from 'node:assert/strict'
import { test } from 'node:test'
import { engine, inEngine } from '#packages/engine'
import { downloads } from '../state/downloads.ts'
import { engineAtHome } from '../state/test-site.ts'
import { TEA } from './sample-record.ts'
import { resetRecords, startRecords } from './start.ts'

test('at the start a download goes on as long as its job is due', (t) => {
  const e = engine({ memory: true, quiet: true })
  t.after(() => e.close())
  inEngine(e, () => {
    const { rows } = downloads()
    const jobFor = (id: string) => {
      const payload = { download: id }
      return e.jobs.add({ app: 'downloads', kind: 'downloads.save', payload }).id
    }
    const cancelled = jobFor('d-cancelled')
    e.jobs.cancel(cancelled)
    for (const [id, job, state] of [
      ['d-due', jobFor('d-due'), 'downloading'],
      ['d-cancelled', cancelled, 'downloading'],
      ['d-gone', 'no-job', 'downloading'],
      ['d-none', undefined, 'downloading'],
      ['d-saved', 'no-job', 'done'],
    ] as const) {
      rows.put({ ...TEA, id, job, state })
    }

    startRecords()

    const states = rows.all().map(({ id, state, error }) => [id, error ? error.line : state])
    const cutOff = 'It stopped when the Tessary closed.'
    assert.deepEqual(Object.fromEntries(states), {
      'd-due': 'downloading',
      'd-cancelled': cutOff,
      'd-gone': cutOff,
      'd-none': cutOff,
      'd-saved': 'done',
    })
  })
})

test('a reset removes records and their pictures, not what was saved', async (t) => {
  await inEngine(engineAtHome(t), async () => {
    const { rows, files } = downloads()
    const picture = files.writeBytes('2026/05/d-tea1.jpg', 'a picture')
    const video = files.writeBytes('2026/05/Tea.mp4', 'a video')
    rows.put({ ...TEA, picture, files: [video] })
    await resetRecords()
    assert.deepEqual(
      { rows: rows.all(), files: files.walk() },
      { rows: [], files: ['2026/05/Tea.mp4'] },
    )
  })
})
