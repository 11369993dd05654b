import { once } from 'node:events'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { isMainThread, parentPort, Worker } from 'node:worker_threads'
import { getRequestListener } from '@hono/node-server'
import { engine, installed, server } from '#packages/engine'

/*
 * What everybody else waits for while an installed extension floods the engine: the answer time of
 * the door’s smallest route, against the same with an extension that is quiet.
 */

const TOKEN = 'a'.repeat(48)
const FLOOD_MS = 4_000
const ASKED_MS = 3_000

/** What the extension does over and over, by the name of its route. */
const FLOODS = {
  quiet: '',
  prints: `writeSync(1, 'a line\\n'.repeat(9_000))`,
  blanks: `writeSync(2, '\\n'.repeat(60_000))`,
  calls: `for (let n = 0; n < 1_000; n++) void call('none').catch(() => {})`,
}

if (isMainThread) await measure()
else parentPort?.on('message', async (port) => parentPort?.postMessage(await answerTimes(port)))

async function measure() {
  const home = mkdtempSync(join(tmpdir(), 'bench-flood-'))
  writeExtension(join(home, 'extensions/flood'))
  const e = engine({ home, quiet: true, env: {} })
  const app = installed(e)
  const door = server(e, { token: TOKEN, apps: [app] })
  const http = createServer(getRequestListener(door.fetch, { overrideGlobalObjects: false }))
  const client = new Worker(new URL(import.meta.url))
  try {
    await once(http.listen(0, '127.0.0.1'), 'listening')
    const [view] = await app.look()
    const { state, line } = await app.on('flood', view?.read ?? '')
    if (state !== 'on') throw new Error(line)

    let floor: number | undefined
    // The first time only warms up.
    for (const [at, name] of ['quiet', ...Object.keys(FLOODS)].entries()) {
      const headers = { authorization: `Bearer ${TOKEN}` }
      const flood = door.request(`/installed/flood/${name}`, { headers })
      await wait((FLOOD_MS - ASKED_MS) / 2)
      client.postMessage((http.address() as AddressInfo).port)
      const [{ median, late }] = await once(client, 'message')
      await flood
      if (at === 0) continue
      floor ??= median as number
      const ratio = (median / floor).toFixed(2)
      console.log(
        `${name.padEnd(7)} ${median.toFixed(2)} ms, 1 in 100 over ${late.toFixed(1)} ms, ratio ${ratio}`,
      )
    }
  } finally {
    await client.terminate()
    http.close()
    e.close()
    rmSync(home, { recursive: true, maxRetries: 5 })
  }
}

function writeExtension(dir: string) {
  const routes = Object.entries(FLOODS).map(
    ([name, work]) => `'GET /${name}': () => flood(() => { ${work} })`,
  )
  const files = {
    'extension.ts': `export const extension = { id: 'flood', name: 'Flood', what: 'Floods',
      logo: '<path d="M4 4h16"/>', group: 'Bench', rail: 'hidden' }`,
    'engine/index.ts': `import { writeSync } from 'node:fs'
      import { call } from '@tessary/extension-sdk'
      async function flood(work) {
        const end = Date.now() + ${FLOOD_MS}
        while (Date.now() < end) {
          work()
          await new Promise((next) => setTimeout(next))
        }
      }
      export const engine = { routes: { ${routes.join(',\n')} } }`,
  }
  for (const [file, text] of Object.entries(files)) {
    mkdirSync(join(dir, file, '..'), { recursive: true })
    writeFileSync(join(dir, file), text)
  }
}

/** In milliseconds: of one request after another. */
async function answerTimes(port: number) {
  const taken: number[] = []
  const end = performance.now() + ASKED_MS
  while (performance.now() < end) {
    const before = performance.now()
    const headers = { authorization: `Bearer ${TOKEN}` }
    await (await fetch(`http://127.0.0.1:${port}/clock`, { headers })).text()
    taken.push(performance.now() - before)
    await wait(2)
  }
  taken.sort((one, two) => one - two)
  const at = (part: number) => taken[Math.floor(taken.length * part)] ?? Number.NaN
  return { median: at(0.5), late: at(0.99) }
}
