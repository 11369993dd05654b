import { setImmediate as nextTurn } from 'node:timers/promises'
import { FILE_TOOLS, renamed } from '../../catalogue/tools.ts'
import { cardMoves } from '../files/card-moves.ts'
import { executing, goKey, isGoing } from '../files/execute/goes.ts'
import { cleanScratch } from '../files/scratch.ts'
import { isPlayTool } from '../play/play-tools.ts'
import { closeExperimentTools, closeTool } from '../play/session/sessions.ts'
import { lab } from '../state/lab.ts'
import { turnOf, whenFree } from '../state/live-turns.ts'
import { tabThing } from './address.ts'
import { readTabs } from './open-tabs.ts'

/** Ends what a tab holds. An experiment at work keeps its tools until its turn ends. */
export async function endTab(address: string) {
  const thing = tabThing(address)
  switch (thing?.kind) {
    case 'tool':
      await endTool(renamed(thing.id))
      break
    case 'file': {
      const tool = toolRunning(thing.path)
      if (tool) await closeTool(goKey(tool))
      break
    }
    case 'python':
      await closeTool('python', { experiment: thing.experiment })
      break
    case 'experiment':
      await endExperiment(thing.id)
      break
    default:
  }
}

/** The tool that runs this very file just now. */
export function toolRunning(path: string): string | undefined {
  return FILE_TOOLS.find((tool) => executing(tool) === path)
}

async function endTool(tool: string) {
  const closing = Date.now()
  if (isGoing(tool)) await closeTool(goKey(tool))
  // A card throws the untitled files away as it closes.
  if (isPlayTool(tool) && (await closeTool(tool))) return
  await cardMoves()(async () => cleanScratch(tool, closing))
}

async function endExperiment(id: string) {
  if (!turnOf(id)) {
    await closeExperimentTools(id)
    return
  }
  whenFree(id, () => {
    endUnlessOpen(id).catch((error) => {
      lab().log('lab: an experiment’s tools didn’t end after its tab closed', error)
    })
  })
}

async function endUnlessOpen(id: string) {
  // The turn may end while its tab is still being taken off the list.
  await nextTurn()
  if (!lab().closed.aborted && !readTabs().tabs.includes(id)) await endExperiment(id)
}
