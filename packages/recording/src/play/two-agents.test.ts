import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { type FetchLike, makeId, Net } from '#packages/store/light.ts'
import { Recorder } from '../record/recorder.ts'
import { Player } from './player.ts'

/** Which of two agents the world answers, one after the other. */
const ANSWERED = 'aabababbabaaab'

/** Each tells a model all that both have heard so far: one answer out of turn, and nothing fits. */
async function work() {
  const words: string[] = []
  async function agent(name: string) {
    const run = makeId('run')
    const turns = ANSWERED.split(name).length - 1
    for (let turn = 0; turn < turns; turn++) {
      const body = JSON.stringify({ name, run, words })
      const response = await Net.fetch('https://model.example.com/', { method: 'POST', body })
      const { run: theirs } = (await response.json()) as { run: string }
      await wait(2)
      words.push(`${name}${turn} ${theirs === run}`)
    }
  }
  await Promise.all(['a', 'b'].map(agent))
  return words
}

function world(): FetchLike {
  const waiting = new Map<string, () => void>()
  async function answerAll() {
    for (const name of ANSWERED) {
      while (!waiting.has(name)) await wait(1)
      await wait(25)
      waiting.get(name)?.()
      waiting.delete(name)
    }
  }
  void answerAll()
  return async (_, init) => {
    const { name, run } = JSON.parse(String(init?.body))
    await new Promise<void>((resolve) => waiting.set(name, resolve))
    return Response.json({ run })
  }
}

test('what was recorded plays back whole, with ids of its own', async (t) => {
  const top = mkdtempSync(join(tmpdir(), 'record-and-play-'))
  t.after(() => rmSync(top, { recursive: true }))
  const [dir, home] = [join(top, 'flow'), join(top, 'home')]
  mkdirSync(home)
  const options = { dir, flow: 'demo', home, world: { fetch: world() }, plays: true }
  const recorder = new Recorder(options).start({})
  const recorded = await work()
  recorder.stop()

  const player = new Player({ dir, home }).start({})
  try {
    assert.deepEqual(await work(), recorded)
  } finally {
    assert.deepEqual(player.stop(), { misses: [], unplayed: [], again: 0 })
  }
})
