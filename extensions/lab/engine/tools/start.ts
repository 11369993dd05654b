import { perEngine } from '#packages/engine'
import { lab } from '../state/lab.ts'
import { inventory } from './inventory.ts'
import { unwatchPath, watchPath } from './watch-path.ts'

/** Some forty programs are started for it, while everything else of the app starts. */
const AFTER_MS = 3000

const start = perEngine((): { timer?: NodeJS.Timeout } => ({}))

/** Takes the inventory in the background, and watches the PATH’s folders for new tools. */
export function startTools() {
  const { e, options, log } = lab()
  if (e.store.memory) return
  start().timer = setTimeout(() => {
    void watchPath().catch((error) => log('lab: the PATH isn’t watched', error))
    // Its failure is in the log.
    if (options.inventory?.atStart !== false) void inventory().catch(() => {})
  }, AFTER_MS).unref()
}

export function stopTools() {
  clearTimeout(start().timer)
  unwatchPath()
}
