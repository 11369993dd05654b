import { library } from '../library/library.ts'
import { register } from '../library/register.ts'
import { registerMontages } from '../montages/render.ts'
import { enqueueMissing } from '../pipeline/missing-work.ts'
import { registerPipeline } from '../pipeline/register-pipeline.ts'
import { scan, watchLibrary } from '../pipeline/scan.ts'
import { enqueue } from '../queue/enqueue.ts'
import { clearJobs } from '../queue/queued.ts'
import { startWorker } from '../queue/worker.ts'
import { hooks } from '../state/hooks.ts'
import { changed, studio } from '../state/studio.ts'
import { registerTools } from '../tools/register-tools.ts'
import type { LibraryItem } from '../types/item.ts'
import { addingBatch } from '../views/adding.ts'

export async function start() {
  const { e } = studio()
  registerPipeline()
  registerTools()
  registerMontages()
  library().onAdded(readIn)
  startWorker()
  await hooks.start()
  // The door opens only after every app’s start, and these look at every item.
  e.after(0, 'studio: looking through the Library', async () => {
    await enqueueMissing()
    await scan()
    watchLibrary()
    changed('items')
  })
}

/** A new item is read, unless it came with all its facts or lies elsewhere than in the Library. */
function readIn(item: LibraryItem) {
  if (item.probed || item.state) return
  if (item.from?.app && item.from.app !== 'studio') {
    register(item)
    addingBatch([item.id])
  }
  enqueue('probe', item.id)
}

/** In development: forgets all work and what was made. Items and files stay. */
export function reset() {
  const { dups, montages, projects, requests, outputs, inputs, checks } = studio()
  clearJobs()
  for (const table of [dups, montages, projects, requests, outputs, inputs, checks]) {
    table.clear()
  }
}
