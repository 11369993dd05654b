import { readdirSync, type Stats, statSync } from 'node:fs'
import { passedOver } from './write-atomic.ts'

/**
 * What a later call is compared with to see whether the sources changed, which are files and
 * folders: a line for each file, or for each folder down to a depth. The second way asks no file
 * in a folder, so it sees only what touched one: files added, removed, or replaced by a rename.
 */
export function stampOf(sources: string[], by: 'files' | { folders: number } = 'files') {
  const lines: string[] = []

  function visitFolder(path: string, left: number) {
    const time = statOf(path)?.mtimeMs
    if (time === undefined) return
    lines.push(`${path}\t${Math.round(time * 1000)}`)
    if (left === 0) return
    for (const entry of stampedEntries(path)) {
      if (entry.isDirectory()) visitFolder(`${path}/${entry.name}`, left - 1)
    }
  }

  function visitFiles(path: string) {
    for (const entry of stampedEntries(path)) {
      const inner = `${path}/${entry.name}`
      if (entry.isDirectory()) visitFiles(inner)
      else addFile(inner, statOf(inner))
    }
  }

  function addFile(path: string, stat?: Stats) {
    if (stat) lines.push(`${path}\t${stat.size}\t${Math.round(stat.mtimeMs)}`)
  }

  for (const source of sources) {
    const stat = statOf(source)
    if (by !== 'files') visitFolder(source, by.folders)
    else if (stat?.isFile()) addFile(source, stat)
    else visitFiles(source)
  }
  return lines.sort().join('\n')
}

function stampedEntries(folder: string) {
  try {
    return readdirSync(folder, { withFileTypes: true }).filter((entry) => !passedOver(entry.name))
  } catch {
    return []
  }
}

function statOf(path: string) {
  try {
    return statSync(path, { throwIfNoEntry: false })
  } catch {
    return undefined
  }
}
