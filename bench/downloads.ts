import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { engine, inEngine, load, server } from '#packages/engine'
import { TALKS, TEA } from '../extensions/downloads/engine/records/sample-record.ts'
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
const TOKEN = 'a token'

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
  try {
    const apps = await load([join(import.meta.dirname, '../extensions/downloads')])
    const door = server(e, { token: TOKEN, apps })
    const headers = { authorization: `Bearer ${TOKEN}` }
    inEngine(e, () => fill(count))
    const times: number[] = []
    while (times.length < TIMES) {
      const start = performance.now()
      const answer = await door.request('/downloads/home', { headers })
      await answer.arrayBuffer()
      if (!answer.ok) throw new Error(`the screen answers ${answer.status}`)
      times.push(performance.now() - start)
    }
    // What else the computer does only adds to them.
    return Math.min(...times)
  } finally {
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
