import { basename, dirname } from 'node:path'
import { present } from '#packages/contracts'
import { endingOf, fileSettingsOf } from '../../catalogue/tools.ts'
import { folderWords } from '../play/settings/folder-words.ts'
import type { ExecWords, FileInfo, LabFile } from '../types/files.ts'
import { execOf } from './execute/exec-of.ts'
import { consoleToolsOf } from './file-tools.ts'
import { editorSettings } from './view-shares.ts'

/** What a file’s view shows beside its text, with the tool that shows it. */
export function infoOf({ at, rel, scratch }: LabFile, tool?: string): FileInfo {
  const name = basename(at)
  const settings = tool === undefined ? undefined : fileSettingsOf(tool)
  const runs = tool === undefined ? consoleToolsOf(name) : []
  return present({
    path: rel,
    name,
    place: folderWords(dirname(at)),
    tool: tool ?? null,
    lang: settings?.lang ?? (endingOf(name).slice(1) || 'text'),
    ...execWords(name, tool, at),
    settings: editorSettings(tool),
    scratch: scratch === undefined ? undefined : true,
    pair: settings?.pair,
    runs: runs.length > 0 ? runs : undefined,
    console: settings?.by === 'console' ? true : undefined,
  })
}

/** The button alone for a file that can’t run as it is: it opens all the same, and pressing tells why. */
export function execWords(name: string, tool?: string, at?: string): ExecWords {
  const settings = tool === undefined ? undefined : fileSettingsOf(tool)
  if (!settings) return {}
  try {
    return execOf(settings, name, tool, at)
  } catch {
    return present({ exec: execOf(settings, name).exec })
  }
}
