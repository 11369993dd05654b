import { existsSync, mkdirSync, readdirSync, renameSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { isRecord } from '#packages/contracts'
import { diskFiles } from '#packages/store'
import { isProgramId } from '../../catalogue/tools.ts'
import { readShelf, writeShelf } from '../shelf/shelf-file.ts'
import { lab } from '../state/lab.ts'
import { closedTimes, writeClosedTimes } from './closed-times.ts'
import { scratchOf } from './scratch.ts'

/** The Terminal was once called “shell”: moves what it left under that name; whether there was any. */
export function migrateTerminal(): boolean {
  return [moveScratch, moveTime, moveSettings].map(tried).includes(true)
}

/** The Lab starts all the same, and tries again next time. */
function tried(step: () => boolean): boolean {
  try {
    return step()
  } catch (error) {
    lab().log('lab: what the shell left didn’t move to the Terminal', error)
    return false
  }
}

function moveScratch(): boolean {
  const [from, to] = [scratchOf('shell'), scratchOf('terminal')]
  if (!existsSync(from)) return false
  mkdirSync(to, { recursive: true })
  for (const name of readdirSync(from)) {
    if (!existsSync(join(to, name))) renameSync(join(from, name), join(to, name))
  }
  rmSync(from, { recursive: true })
  return true
}

function moveTime(): boolean {
  const { shell, ...times } = closedTimes()
  if (shell === undefined) return false
  writeClosedTimes({ terminal: shell, ...times })
  return true
}

/** Reading `shelf.json` gives the Terminal’s settings for the shell’s, and no programs. */
function moveSettings(): boolean {
  const { root } = lab()
  const json = diskFiles(root).readJson('shelf.json')
  if (!isRecord(json)) return false
  const { tools, off, settings, over } = json
  const ids = [tools, off].flat().map((one) => (isRecord(one) ? one.id : one))
  const isOld =
    ids.some((id) => typeof id === 'string' && (id === 'shell' || isProgramId(id))) ||
    [settings, over].some((byTool) => isRecord(byTool) && 'shell' in byTool)
  if (isOld) writeShelf(root, readShelf(root))
  return isOld
}
