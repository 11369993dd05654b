import { mkdtempSync, rmSync } from 'node:fs'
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
  const few = timeWith(FEW)
  const many = timeWith(MANY)
  const factor = (many / few).toFixed(1)
  console.log(`the screen with ${MANY}: ${many.toFixed(1)} ms, ${factor} times that with ${FEW}`)
} finally {
  rmSync(folder, { recursive: true, force: true })
}

function timeWith(count: number): number {
  const e = engine({ home: join(folder, `${count}`), quiet: true })
  try {
    return inEngine(e, () => {
      const { rows, follows } = downloads()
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
      const times = Array.from({ length: TIMES }, () => {
        const began = performance.now()
        JSON.stringify(home())
        return performance.now() - began
      })
      // What else the computer does only adds to them.
      return Math.min(...times)
    })
  } finally {
    e.close()
  }
}
