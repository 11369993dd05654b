import assert from 'node:assert/strict'
import { test } from 'node:test'
import { stageFor, stageOf } from './stage.ts'
import type { Stage } from './types.ts'

const who = { runner: 'builtin' as const, name: 'Model', plan: false }
const init = (run: string) => ({ agent: 'chat', run, who, calls: { made: 0 } })

test('a listener hears each change as a copy, may add what it knows, and breaks nothing', () => {
  const told: Stage[] = []
  const { stage, ...handle } = stageFor(init('run-listened'), (copy, set) => {
    told.push(copy)
    set.extra({ heard: told.length })
    throw new Error('a listener that fails')
  })
  const step = handle.step('Reading')
  handle.now('Reading')
  handle.update(step, { state: 'done' })
  const ref = { id: 't1', app: 'lab', kind: 'run', title: 'One', open: '' }
  handle.made(ref)
  handle.made({ ...ref, title: 'Again' })
  handle.cost(0.25)
  handle.cost(0.5)
  handle.end('done', 'Ready')

  assert.equal(told.length, 8)
  assert.deepEqual(told[0]?.steps, [{ text: 'Reading', state: 'doing' }])
  assert.deepEqual([told[0]?.extra, told[1]?.extra], [undefined, { heard: 1 }])
  assert.deepEqual(stage, {
    ...init('run-listened'),
    state: 'done',
    steps: [{ text: 'Reading', state: 'done' }],
    made: [ref],
    cost: 0.75,
    result: 'Ready',
    extra: { heard: 8 },
  })
  assert.equal(stageOf('run-listened'), stage)
})

test('the last 200 stages are held', () => {
  for (let n = 0; n <= 200; n++) stageFor(init(`run-held-${n}`))
  assert.equal(stageOf('run-held-0'), undefined)
  assert.equal(stageOf('run-held-1')?.run, 'run-held-1')
})
