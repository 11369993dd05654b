import { isRecord, parseJson } from '#packages/contracts'
import { diskFiles } from '#packages/store'
import type { ProgramMemory } from '../types.ts'

const FILE = 'state.json'

/** What the program in this folder remembers. */
export function memoryIn(folder: string): ProgramMemory {
  const files = diskFiles(folder)

  function read(): Record<string, unknown> {
    const bytes = files.readBytes(FILE)
    if (!bytes && files.exists(FILE)) {
      throw new Error(`${FILE} in the automation's folder cannot be read`)
    }
    const state = bytes ? parsedOrThrow(bytes.toString()) : {}
    return isRecord(state) ? state : {}
  }

  return {
    read,
    // Read and written in one step, so that two runs at once keep what both remember.
    save: (remembered) => void files.writeJson(FILE, { ...read(), ...remembered }),
  }
}

function parsedOrThrow(text: string): unknown {
  const state = parseJson(text)
  if (state !== undefined) return state
  throw new Error(
    `${FILE} in the automation's folder is not JSON, so what it remembered cannot be read`,
  )
}
