import assert from 'node:assert/strict'
import { chmodSync, mkdirSync, writeFileSync } from 'node:fs'
import { delimiter, dirname, join } from 'node:path'
import { test } from 'node:test'
import { openaiServer } from './fakes/openai-server.ts'
import { startEngine } from './running-engine.ts'
import { scratchHome } from './scratch-home.ts'

interface Added {
  line: string
  added?: boolean
  model?: { id: string }
  run?: string
}

interface Page {
  usedBy: { label: string }[]
  month: { usd: number; runs: number }
}

test('a model of one’s own server is added, does Chat’s work, and shows its use', async (t) => {
  const server = await openaiServer()
  t.after(server.close)
  const { ask } = await startEngine(t, scratchHome())
  const box = { address: server.address, name: 'My Box' }
  assert.equal((await ask('POST', '/settings/providers/address/connect', box)).body.ok, true)
  const tiny = { provider: 'my box', model: 'org/tiny' }
  const { body: added } = await ask<Added>('POST', '/models/add', tiny)
  assert.deepEqual(
    { line: added.line, id: added.model?.id },
    { line: 'Added tiny to your library, on My Box.', id: 'my-box/org/tiny' },
  )

  const by = { model: 'tiny' }
  const { body: set } = await ask('PUT', '/models/who/chat/agent', { by })
  assert.equal(set.line, 'Chat: tiny on My Box now (free, on your own server)')
  const { body: refused } = await ask('PUT', '/models/who/chat/agent', { by: { model: 'nobody' } })
  assert.equal(refused.ok, false)

  await ask('POST', '/requests', { text: 'Hello there' })
  const { model, messages } = await server.asked(1)
  assert.equal(model, 'org/tiny')
  assert.match(JSON.stringify(messages), /Hello there/)

  const { body: page } = await ask<Page>('GET', '/models/model/tiny')
  assert.deepEqual(
    { label: page.usedBy[0]?.label, month: page.month },
    { label: 'Chat', month: { usd: 0, runs: 1, plan: 0, total: 0 } },
  )
})

/** Ollama’s command line, with a pull of "big" that goes on until it is ended. */
const OLLAMA = `#!/bin/sh
cd "$(dirname "$0")"
case "$1 $2" in
  'list '*) echo 'NAME  ID  SIZE  MODIFIED'; cat had ;;
  'pull big') echo 'pulling a1: 12% 240 MB/2.0 GB'; exec sleep 60 ;;
  'pull '*) echo 'success'; echo "$2  a8b0c5157701  397 MB  now" >> had ;;
esac
`

test('a model is pulled by name, and a pull is stopped', async (t) => {
  const home = scratchHome()
  const programs = join(dirname(home), 'programs')
  mkdirSync(programs, { recursive: true })
  writeFileSync(join(programs, 'had'), '')
  writeFileSync(join(programs, 'ollama'), OLLAMA)
  chmodSync(join(programs, 'ollama'), 0o755)
  const PATH = [programs, process.env.PATH].join(delimiter)
  const { ask, when, listen } = await startEngine(t, home, { PATH })
  const events = await listen()
  const pull = async (name: string) => {
    const { body } = await ask<Added>('POST', '/models/pull/ollama', { name })
    return body.run ?? assert.fail(body.line)
  }
  const end = (run: string) =>
    when<{ state: string; error?: unknown }>(`/runs/${run}`, ({ state }) => state !== 'working')

  assert.equal((await end(await pull('qwen2.5:0.5b'))).state, 'worked')
  await when<{ name?: string }>('/models/model/qwen2.5:0.5b', ({ name }) => name === 'Qwen2.5 0.5B')

  const big = await pull('big')
  await events.next('step', { run: big })
  await ask('POST', `/runs/${big}/stop`)
  const { state, error } = await end(big)
  assert.deepEqual({ state, error }, { state: 'stopped', error: undefined })
})
