import { randomUUID } from 'node:crypto'
import { readFileSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Folders } from '@tessary/extension-sdk'

export interface Item {
  id: string
  name: string
  /** In the person’s words: "half a bag". */
  amount?: string
}

/** By name. */
export function itemsIn(folders: Folders): Item[] {
  try {
    return JSON.parse(readFileSync(fileIn(folders), 'utf8'))
  } catch (error) {
    // The first item makes the file.
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return []
    throw error
  }
}

/**
 * Puts an item in, or says anew how much there is of it. Nothing waits between reading and writing,
 * so that two put in at once are both there.
 */
export function putItem(folders: Folders, name: string, amount?: string): Item {
  const items = itemsIn(folders)
  const same = items.find((item) => item.name.toLowerCase() === name.toLowerCase())
  const item = { id: randomUUID(), name, ...same, ...(amount ? { amount } : {}) }
  const all = [...items.filter((other) => other !== same), item]
  all.sort((a, b) => a.name.localeCompare(b.name))

  const file = fileIn(folders)
  writeFileSync(`${file}.part`, JSON.stringify(all))
  renameSync(`${file}.part`, file)
  return item
}

function fileIn(folders: Folders) {
  return join(folders.own('items'), 'all.json')
}
