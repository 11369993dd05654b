import { statSync } from 'node:fs'
import { basename } from 'node:path'
import { badInput, missing } from '#packages/contracts'
import { endingOf, fileSettingsOf } from '../../../catalogue/tools.ts'
import { playName } from '../../play/play-tools.ts'
import type { FileSettings } from '../../types/catalogue.ts'
import type { LabFile } from '../../types/files.ts'
import { objectWords } from '../file-tools.ts'
import { labFile } from '../lab-file.ts'

/** A file that the tool can run, with how. Throws for any other. */
export function fileToRun(tool: string, path: string): { file: LabFile; settings: FileSettings } {
  const name = playName(tool)
  const runner = objectWords(tool)
  const settings = fileSettingsOf(tool)
  if (!settings) {
    throw badInput(
      `${runner} doesn’t run files here: Python, Node, the Terminal, the compiled languages and the databases do.`,
    )
  }
  const { execute = [], opens, pair = 'its pair comes later' } = settings
  if (execute.length === 0) throw badInput(`${name}’s files have no Execute yet: ${pair}.`)

  const file = labFile(path)
  if (!statSync(file.at, { throwIfNoEntry: false })?.isFile()) {
    const fix = file.scratch ? ': write something in it first.' : ' in Documents: save it first.'
    throw missing(`There’s no file “${file.rel}”${fix}`)
  }
  const own = basename(file.at)
  if (!opens.includes(endingOf(own))) {
    throw badInput(`${own} isn’t a file ${runner} runs: it runs ${opens.join(', ')} files.`)
  }
  return { file, settings }
}
