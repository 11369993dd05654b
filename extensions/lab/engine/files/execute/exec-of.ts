import { endpointOf } from '../../play/settings/tool-settings.ts'
import type { FileSettings } from '../../types/catalogue.ts'
import type { ExecWords } from '../../types/files.ts'
import { stemOf } from '../untitled.ts'
import { consoleLine } from './console-line.ts'

/** The button and the command that run a file of this name; `at` is its full path, when it is there. */
export function execOf(
  settings: FileSettings,
  name: string,
  tool?: string,
  at?: string,
): ExecWords {
  const { execute = [], said = 'Execute', shows, by } = settings
  if (execute.length === 0) return {}
  if (by === 'console' && tool && at) return { exec: said, cmd: shows ?? consoleLine(tool, at) }
  const words = shows ?? execute.filter((word) => word !== '<over>').join(' ')
  return { exec: said, cmd: shownWords(words, name, tool) }
}

function shownWords(words: string, name: string, tool?: string): string {
  const stem = stemOf(name)
  const shown: Record<string, string | undefined> = {
    '<file>': name,
    '<out>': stem,
    '<stem>': stem,
    '<place>': '.',
    '<endpoint>': tool && endpointOf(tool),
  }
  return words.replace(/<\w+>/g, (word) => shown[word] || word)
}
