import assert from 'node:assert/strict'
import { test } from 'node:test'
import { onAThread } from '#packages/os'

for (const [work, answer, why] of [
  ['parentPort.postMessage(workerData + 1)', 2, 'what it posts'],
  ['for (;;);', 'too much', 'one without end'],
  ['const all = []; for (;;) all.push({ all: [...all] })', 'too much', 'one that fills the memory'],
] as const) {
  test(`a thread with limits: ${why}`, async () => {
    const source = `import { parentPort, workerData } from 'node:worker_threads'; ${work}`
    const script = new URL(`data:text/javascript,${encodeURIComponent(source)}`)
    const limits = { mostMs: 3000, mostMegabytes: 50, instead: 'too much' }
    assert.equal(await onAThread<string | number>(script, 1, limits), answer)
  })
}
