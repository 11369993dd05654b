import { defineEngine } from '#packages/engine'
import { startBench, stopBench } from './bench/start.ts'
import { startRuns, stopRuns } from './runs/start.ts'
import { startShelf, stopShelf } from './shelf/start.ts'
import { finishMoves } from './snapshots/finish-moves.ts'
import { moveOld } from './snapshots/move-old.ts'
import { hooks } from './state/hooks.ts'
import { startTools, stopTools } from './tools/start.ts'
import { startWeb, stopWeb } from './web/start.ts'

Object.assign(hooks, { moveOld })

export const engine = defineEngine({
  // The runs first: what a crash left running must end before anything else begins.
  async start() {
    finishMoves()
    await startRuns()
    await startWeb()
    await startShelf()
    startBench()
    startTools()
  },
  stop() {
    stopRuns()
    stopBench()
    stopWeb()
    stopShelf()
    stopTools()
  },
})
