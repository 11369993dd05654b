import { isRecord } from '#packages/contracts'
import { diskFiles } from '#packages/store'
import { scratchDir } from '../places/folders.ts'
import { lab } from '../state/lab.ts'

const FILE = '.closed.json'

/** What a tool’s id looks like, also one that the catalogue doesn’t know. */
export const TOOL_ID = /^[a-z0-9][a-z0-9.+-]*$/

/** When each tool’s untitled files were last thrown away: milliseconds, by the tool’s id. */
export function closedTimes(): Record<string, number> {
  const json = files().readJson(FILE)
  if (!isRecord(json)) return {}
  const isTime = ([tool, time]: [string, unknown]) => TOOL_ID.test(tool) && Number.isFinite(time)
  return Object.fromEntries(Object.entries(json).filter(isTime)) as Record<string, number>
}

export function writeClosedTimes(times: Record<string, number>) {
  files().writeJson(FILE, times)
}

const files = () => diskFiles(scratchDir(lab().root))
