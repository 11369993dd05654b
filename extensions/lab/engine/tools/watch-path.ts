import { existsSync, type FSWatcher, watch } from 'node:fs'
import { lstat, readdir } from 'node:fs/promises'
import { delimiter, join } from 'node:path'
import { messageOf } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { lab } from '../state/lab.ts'
import { pathChanged } from './inventory.ts'
import { personsPath } from './persons-path.ts'

/** An installer writes many files: the tools are looked for when it rests. */
const REST_MS = 500
/** In a folder that never rests, they are looked for all the same. */
const MOST_WAIT_MS = 5000

interface Watching {
  watchers: FSWatcher[]
  /** What each folder held when it was last looked into. */
  contents: Map<string, string>
  /** Those in which something happened since. */
  touched: Set<string>
  timer?: NodeJS.Timeout
  /** When the first of them was heard of. */
  since: number
}

const watching = perEngine((): { latest?: Watching } => ({}))

/** Takes the inventory anew whenever a folder of the PATH changes; gives the folders watched. */
export async function watchPath(): Promise<string[]> {
  unwatchPath()
  const { options, log } = lab()
  if (options.inventory?.watch === false) return []
  const latest: Watching = { watchers: [], contents: new Map(), touched: new Set(), since: 0 }
  watching().latest = latest
  const folders = options.inventory?.pathDirs ?? (await personsPath()).split(delimiter)
  for (const folder of new Set(folders)) {
    if (folder && existsSync(folder)) latest.contents.set(folder, await contentOf(folder))
  }
  // Another watch may have begun meanwhile, or the Lab stopped.
  if (watching().latest !== latest) return []

  return [...latest.contents.keys()].filter((folder) => {
    try {
      const watcher = watch(folder, { persistent: false }, () => heard(latest, folder))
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

function heard(latest: Watching, folder: string) {
  if (latest.touched.size === 0) latest.since = performance.now()
  latest.touched.add(folder)
  if (performance.now() - latest.since > MOST_WAIT_MS) return
  clearTimeout(latest.timer)
  latest.timer = setTimeout(() => void lookInto(latest), REST_MS).unref()
}

/**
 * Whether programs came, went or were replaced. Each shell that opens with pyenv or rbenv writes a file
 * beside theirs and removes it: some fifty programs would be started for that.
 */
async function lookInto(latest: Watching) {
  const { contents, touched } = latest
  const folders = [...touched]
  touched.clear()
  let isChanged = false
  for (const folder of folders) {
    const content = await contentOf(folder)
    if (content !== contents.get(folder)) isChanged = true
    contents.set(folder, content)
  }
  if (isChanged && watching().latest === latest) pathChanged()
}

/** A folder’s files, its programs with their times; empty when it can’t be read. */
async function contentOf(folder: string): Promise<string> {
  try {
    const names = await readdir(folder)
    const files = names.sort().map(async (name) => {
      const file = await lstat(join(folder, name)).catch(() => undefined)
      // Something may write its log beside them all day.
      const isProgram = process.platform === 'win32' || Boolean((file?.mode ?? 0) & 0o111)
      return file ? `${name}/${file.ino}/${isProgram ? file.mtimeMs : ''}` : ''
    })
    return (await Promise.all(files)).filter(Boolean).join('\n')
  } catch {
    return ''
  }
}

export function unwatchPath() {
  const { latest } = watching()
  clearTimeout(latest?.timer)
  for (const watcher of latest?.watchers ?? []) watcher.close()
  watching().latest = undefined
}
