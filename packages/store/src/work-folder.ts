import { existsSync, mkdirSync } from 'node:fs'
import { dirname, isAbsolute } from 'node:path'
import { TessaryError } from '#packages/contracts'
import { shownPath } from '#packages/os'
import type { Files } from './types.ts'

interface WorkFolder {
  path: string
  /** The folder that the person picked, when it isn’t there: its disk may be unplugged. */
  away?: string
  /** Throws where it has gone since: a write would make another in its place. */
  need(): void
}

/** Where the person’s work lies: where the setting says, if that can be, else in the home’s own. */
export function workFolder(setting: unknown, own: string): WorkFolder {
  if (typeof setting !== 'string' || !isAbsolute(setting)) return { path: own, need() {} }
  if (!isUsable(setting)) return { path: own, away: setting, need() {} }
  return {
    path: setting,
    need() {
      if (existsSync(setting)) return
      throw new TessaryError('Your work folder isn’t there.', {
        fix: `Connect its disk, or put it back: ${shownPath(setting)}.`,
        status: 409,
      })
    },
  }
}

/** The same files, whose writes need the work folder. */
export function inWork(files: Files, need: () => void): Files {
  return {
    ...files,
    writeJson(key, value) {
      need()
      return files.writeJson(key, value)
    },
    writeBytes(key, content) {
      need()
      return files.writeBytes(key, content)
    },
    move(from, to) {
      need()
      files.move(from, to)
    },
    at: (key) => inWork(files.at(key), need),
  }
}

function isUsable(folder: string) {
  if (!existsSync(dirname(folder))) return false
  try {
    mkdirSync(folder, { recursive: true })
    return true
  } catch {
    return false
  }
}
