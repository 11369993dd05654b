import { perEngine } from '#packages/engine'
import { fileSettingsOf } from '../../../catalogue/tools.ts'
import { playground } from '../../play/session/playground.ts'
import { changed } from '../../state/changed.ts'
import type { FileGo } from '../../types/files.ts'
import { execOf } from './exec-of.ts'

/** Each tool’s last run of a file, by its session’s key, "file:<tool>". */
export const goes = perEngine(() => new Map<string, FileGo>())

export const goKey = (tool: string) => `file:${tool}`

/** Whether a tool runs a file just now, or starts to. */
export function isGoing(tool: string): boolean {
  const { sessions, starting } = playground()
  const key = goKey(tool)
  return starting.has(key) || sessions.get(key)?.state === 'open'
}

/** The file that a tool runs just now. */
export function executing(tool: string): string | undefined {
  return isGoing(tool) ? goes().get(goKey(tool))?.path : undefined
}

/** Has the runs of an untitled file, and what they made, follow it to where it is kept. */
export function followKept(
  was: string,
  path: string,
  name: string,
  moved: { was: string; path: string; name: string }[],
): void {
  for (const [key, go] of goes()) {
    if (go.path !== was) continue
    const settings = fileSettingsOf(go.tool)
    const cmd = settings && execOf(settings, name, go.tool).cmd
    Object.assign(go, { path, name, cmd: cmd ?? go.cmd })
    for (const file of go.made) {
      const next = moved.find((one) => one.was === file.path)
      if (next) Object.assign(file, { path: next.path, name: next.name })
    }
    changed('play', key, true)
  }
}
