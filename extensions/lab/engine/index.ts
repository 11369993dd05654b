import { defineEngine } from '#packages/engine'
import { startBench, stopBench } from './bench/start.ts'
import { aliveCards, aliveTools } from './play/session/open-cards.ts'
import { startOnce } from './play/session/sessions.ts'
import { readTool } from './play/session/views.ts'
import { closeCards, startPlay, stopPlay } from './play/start.ts'
import { startRuns, stopRuns } from './runs/start.ts'
import { startShelf, stopShelf } from './shelf/start.ts'
import { finishMoves } from './snapshots/finish-moves.ts'
import { moveOld } from './snapshots/move-old.ts'
import { hooks } from './state/hooks.ts'
import { startTools, stopTools } from './tools/start.ts'
import { startTurns, stopTurns } from './turns/start.ts'
import type { LabHooks } from './types/state.ts'
import { startWeb, stopWeb } from './web/start.ts'

Object.assign(hooks, {
  moveOld,
  startInstall: (id, command, size) => startOnce(`install:${id}`, command, size),
  readTool,
  openCards: () => ({ alive: aliveTools(), cards: aliveCards() }),
} satisfies Partial<LabHooks>)

export const engine = defineEngine({
  // The runs first: what a crash left running must end before anything else begins.
  async start() {
    finishMoves()
    await startRuns()
    await startTurns()
    startPlay()
    await startWeb()
    await startShelf()
    startBench()
    startTools()
  },
  stop() {
    stopTurns()
    stopRuns()
    stopPlay()
    stopBench()
    stopWeb()
    stopShelf()
    stopTools()
  },
  reset: closeCards,
})
