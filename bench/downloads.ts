import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { engine, inEngine } from '#packages/engine'
import { TALKS, TEA } from '../extensions/downloads/engine/records/sample-record.ts'
import { home } from '../extensions/downloads/engine/saving/home.ts'
import { downloads } from '../extensions/downloads/engine/state/downloads.ts'

/*
 * What the Downloads screen costs with 5,000 saved downloads beside 50, while five go on and ten
 * pages are followed: the window asks for it at each progress. It may take at most twice as long.
 */

const FEW = 50
const MANY = 5000
const GOING = 5
const FOLLOWS = 10
const TIMES = 50

const folder = mkdtempSync(join(tmpdir(), 'bench-downloads-'))
try {
  const few = await timeWith(FEW)
  const many = await timeWith(MANY)
  const factor = (many / few).toFixed(1)
  console.log(`the screen with ${MANY}: ${many.toFixed(1)} ms, ${factor} times that with ${FEW}`)
} finally {
  rmSync(folder, { recursive: true, force: true })
}

async function timeWith(count: number): Promise<number> {
  const e = engine({ home: join(folder, `${count}`), quiet: true })
  const window = createServer((_, response) => {
    response.end(inEngine(e, () => JSON.stringify(home())))
  })
  try {
    inEngine(e, () => fill(count))
    window.listen(0, '127.0.0.1')
    await once(window, 'listening')
    const { port } = window.address() as AddressInfo
    const times: number[] = []
    while (times.length < TIMES) {
      const start = performance.now()
      await (await fetch(`http://127.0.0.1:${port}`)).arrayBuffer()
      times.push(performance.now() - start)
    }
    // What else the computer does only adds to them.
    return Math.min(...times)
  } finally {
    window.closeAllConnections()
    window.close()
    e.close()
  }
}

function fill(count: number) {
  const { e, rows, follows } = downloads()
  const start = e.store.now()
  for (let at = 0; at < FOLLOWS; at++) {
    follows.put({ ...TALKS, id: `f-${at}`, name: `${at}`, source: `${at}` })
  }
  rows.batch(() => {
    for (let at = 0; at < count + GOING; at++) {
      const state = at < GOING ? 'downloading' : 'done'
      const site = `site-${at % 20}`
      const from = at % 2 ? { follow: `f-${at % FOLLOWS}`, title: 'Tea' } : undefined
      rows.put({ ...TEA, id: `d-${at}`, at: start + at, state, site, siteName: site, from })
    }
  })
}
