import { dirname, isAbsolute } from 'node:path'
import { overArgs, overFor } from '../../play/settings/over.ts'
import { endpointOf } from '../../play/settings/tool-settings.ts'
import { stemOf } from '../untitled.ts'

/** What a file’s run is about. */
export interface ProgramFile {
  tool: string
  /** As the program is told: a bare name in its folder, or a full path. */
  file: string
  /** Where a compiler puts the program. */
  out: string
}

/** The words of Execute with the file’s own in place of "<file>" and the like. */
export function programWords(execute: string[], { tool, file, out }: ProgramFile): string[] {
  // A program takes a name that begins with "-" for an option, and some read more signs.
  const path = isAbsolute(file) || /^[\p{L}\p{N}_.]/u.test(file) ? file : `./${file}`
  const stem = stemOf(path)
  return execute.flatMap((word) => {
    if (word === '<file>') return path
    if (word === '<out>') return out
    if (word === '<place>') return dirname(file)
    if (word === '<endpoint>') return endpointOf(tool) ?? []
    if (word === '<over>') return overArgs(tool, overFor(tool))
    return word.replaceAll('<stem>', () => stem)
  })
}
