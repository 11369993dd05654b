import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { engine, inEngine } from '#packages/engine'
import { TEA } from '../extensions/downloads/engine/records/sample-record.ts'
import { home } from '../extensions/downloads/engine/saving/home.ts'
import { downloads } from '../extensions/downloads/engine/state/downloads.ts'

/*
 * What the Downloads screen costs with 5,000 saved downloads beside 50, while five go on: the window
 * asks for it at each progress. It may take at most twice as long.
 */

const FEW = 50
const MANY = 5000
const GOING = 5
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
      const { rows } = downloads()
      const start = e.store.now()
      rows.batch(() => {
        for (let at = 0; at < count + GOING; at++) {
          const state = at < GOING ? 'downloading' : 'done'
          const site = `site-${at % 20}`
          rows.put({ ...TEA, id: `d-${at}`, at: start + at, state, site, siteName: site })
        }
      })
      const times = Array.from({ length: TIMES }, () => {
        const began = performance.now()
        JSON.stringify(home())
        return performance.now() - began
      })
      return times.sort((a, b) => a - b)[TIMES / 2] ?? 0
    })
  } finally {
    e.close()
  }
}
