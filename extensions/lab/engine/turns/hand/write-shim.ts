import { chmodSync } from 'node:fs'
import { join } from 'node:path'
import { diskFiles } from '#packages/store'
import { shellWord } from '../../../catalogue/ways.ts'
import { SAID_COMMANDS } from './said-commands.ts'

const PYTHON = ['python', 'python3']

/** The commands that a coding helper’s shell has from the Lab. */
export const HAND_COMMANDS = [...PYTHON, ...SAID_COMMANDS.keys()]

/** Writes the programs that stand first on a helper’s PATH; gives their folder in the cache. */
export function writeShim(cache: string): string {
  const folder = join(cache, 'bin')
  const files = diskFiles(folder)
  for (const name of HAND_COMMANDS) {
    const text = shimText(name)
    if (files.readBytes(name)?.toString() !== text) files.writeBytes(name, text)
    chmodSync(join(folder, name), 0o755)
  }
  return folder
}

function shimText(name: string): string {
  const line = SAID_COMMANDS.get(name)
  if (line !== undefined) return `#!/bin/sh\necho ${shellWord(line)}\nexit 2\n`
  const command = [process.execPath, '--no-warnings', join(import.meta.dirname, 'send-command.ts')]
  // The desktop shell’s runtime opens a window unless it is told to be plain Node.
  return `#!/bin/sh
export ELECTRON_RUN_AS_NODE=1
exec ${command.map(shellWord).join(' ')} "$@"
`
}
