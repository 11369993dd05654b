import { endingOf, FILE_TOOLS, fileSettingsOf } from '../../catalogue/tools.ts'
import { playName } from '../play/play-tools.ts'
import { playground } from '../play/session/playground.ts'
import type { FileSettings } from '../types/catalogue.ts'
import { currentFiles } from './current-files.ts'

/** What a tool’s file view does with files; undefined for a tool without one. */
export function viewSettings(tool: string): FileSettings | undefined {
  const settings = fileSettingsOf(tool)
  return settings?.by === 'console' ? undefined : settings
}

/** The first tool whose file view opens a file of this name. */
export function toolOfFile(name: string): string | undefined {
  return FILE_TOOLS.find((tool) => viewSettings(tool)?.opens.includes(endingOf(name)))
}

/** The tools on whose cards it runs, as lines that Execute types. */
export function consoleToolsOf(name: string): string[] {
  return FILE_TOOLS.filter(
    (tool) => !viewSettings(tool) && fileSettingsOf(tool)?.opens.includes(endingOf(name)),
  )
}

/** The tool that shows it: one with a view for it, else one on whose card it runs. */
export function showingTool(name: string): string | undefined {
  const consoles = consoleToolsOf(name)
  const view = toolOfFile(name) ?? consoles.find((tool) => tool === 'terminal')
  if (view) return view
  const open = consoles.filter((tool) => playground().sessions.get(tool)?.state === 'open')
  return open.find((tool) => tool === 'sqlite') ?? open[0]
}

/** Has a tool’s file view show this file next; a tool without a view has no such file. */
export function setCurrent(tool: string, path: string) {
  if (viewSettings(tool)) currentFiles().set(tool, path)
}

/** A tool at the start of a sentence. */
export function subjectWords(tool: string): string {
  return tool === 'terminal' ? 'The Terminal' : playName(tool)
}

/** A tool within a sentence. */
export function objectWords(tool: string): string {
  return tool === 'terminal' ? 'the Terminal' : playName(tool)
}
