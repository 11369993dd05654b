import { existsSync, type FSWatcher, watch } from 'node:fs'
import { delimiter } from 'node:path'
import { messageOf } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { lab } from '../state/lab.ts'
import { pathChanged } from './inventory.ts'
import { personsPath } from './persons-path.ts'

/** An installer writes many files: the tools are looked for when it rests. */
const REST_MS = 500

interface Watching {
  watchers: FSWatcher[]
  timer?: NodeJS.Timeout
}

const watching = perEngine((): { latest?: Watching } => ({}))

/** Takes the inventory anew whenever a folder of the PATH changes; gives the folders watched. */
export async function watchPath(): Promise<string[]> {
  unwatchPath()
  const { options, log } = lab()
  if (options.inventory?.watch === false) return []
  const latest: Watching = { watchers: [] }
  watching().latest = latest
  const folders = options.inventory?.pathDirs ?? (await personsPath()).split(delimiter)
  // Another watch may have begun meanwhile, or the Lab stopped.
  if (watching().latest !== latest) return []

  function heard() {
    clearTimeout(latest.timer)
    latest.timer = setTimeout(pathChanged, REST_MS).unref()
  }
  return [...new Set(folders)].filter((folder) => {
    if (!folder || !existsSync(folder)) return false
    try {
      const watcher = watch(folder, { persistent: false }, heard)
      watcher.on('error', (error) =>
        log(`lab: the watch on ${folder} stopped: ${messageOf(error)}`),
      )
      latest.watchers.push(watcher)
      return true
    } catch (error) {
      const then = 'the inventory reads it when Add a tool opens'
      log(`lab: ${folder} isn’t watched; ${then}: ${messageOf(error)}`)
      return false
    }
  })
}

export function unwatchPath() {
  const { latest } = watching()
  clearTimeout(latest?.timer)
  for (const watcher of latest?.watchers ?? []) watcher.close()
  watching().latest = undefined
}
