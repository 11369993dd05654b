import { readdirSync, readFileSync, rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { join } from 'node:path'
import { writeWrapper } from '../folder/bin-script.ts'
import { HELPERS } from '../folder/entries.ts'
import { writeTurn } from '../folder/flow-files.ts'
import { keptTurn } from '../folder/kept-turn.ts'
import { ownFolder } from '../folder/own-folder.ts'
import { sealTable } from '../mask/table.ts'
import { costOf } from '../normal/cost-of.ts'
import type { Mask, WrapperTurn } from '../types/index.ts'
import type { Recording } from './exchanges.ts'

export type HelperRuns = ReturnType<typeof helperRuns>

/** The coding helpers’ runs: each is run by a wrapper, which leaves what it noted in a folder. */
export function helperRuns(home: string, mask: Mask | undefined) {
  const raw = ownFolder('recording')
  const socket = mask && maskSocket(join(raw, 'mask.sock'), mask)

  return {
    /** The program to run in place of the helper’s own. */
    wrapperOf: (helper: string, realBin: string) =>
      writeWrapper(raw, { realBin, raw, helper, home, mask: socket?.path }),

    /** Takes what the wrappers left into the recording, which began at `started`. */
    keep(started: number, { dir, options, exchanges }: Recording) {
      for (const [at, turn] of turnsIn(raw).entries()) {
        const { helper, took } = turn
        const name = `${HELPERS}/${at + 1}.jsonl`
        const { head, events } = keptTurn(turn, { dir, raw, started, options })
        writeTurn(dir, name, { head, events })
        const exchange = exchanges.begin('helper', {
          who: helper,
          request: head.request,
          at: head.at,
        })
        const costs = turn.events.findLast(
          ([, kind, line]) => kind === 'out' && line.includes('total_cost_usd'),
        )
        exchange.keep(() => ({
          answer: { turn: name, code: turn.code ?? undefined },
          took,
          cost: costs && costOf(helper, costs[2]),
        }))
      }
    },

    end() {
      socket?.close()
      // A helper that still ends may be writing there.
      rmSync(raw, { recursive: true, force: true, maxRetries: 5 })
    },
  }
}

/** In the order in which they began. */
function turnsIn(raw: string): WrapperTurn[] {
  return readdirSync(raw)
    .filter((name) => /^\d+-\d+\.json$/.test(name))
    .map((name): WrapperTurn => JSON.parse(readFileSync(join(raw, name), 'utf8')))
    .sort((a, b) => a.start - b.start)
}

/** Hands the mask’s table to the wrappers: it stands in no file, argument or environment. */
function maskSocket(path: string, mask: Mask) {
  const item = sealTable(mask.table)
  const server = createServer((wrapper) => {
    wrapper.on('error', () => {})
    wrapper.end(item)
  })
  server.on('error', (error) => console.error('flow: no helper can read the mask:', error))
  server.listen(path).unref()
  return { path, close: () => void server.close() }
}
