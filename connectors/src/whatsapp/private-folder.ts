import { chmodSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

const OWNER_ONLY = { folder: 0o700, file: 0o600 }

export type PrivateFolder = ReturnType<typeof privateFolder>

/** A folder that only its owner reads. Its files are written whole, and never where it is gone. */
export function privateFolder(path: string) {
  return {
    make() {
      mkdirSync(path, { recursive: true })
      chmodSync(path, OWNER_ONLY.folder)
    },
    /** Undefined for a missing file; throws for one that can’t be read. */
    read(name: string): Buffer | undefined {
      try {
        return readFileSync(join(path, name))
      } catch (error) {
        if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined
        throw error
      }
    },
    write(name: string, content: string | Uint8Array, { flush = false } = {}) {
      const draft = join(path, `${name}.part`)
      try {
        writeFileSync(draft, content, { mode: OWNER_ONLY.file, flush })
        renameSync(draft, join(path, name))
      } catch (error) {
        rmSync(draft, { force: true })
        throw error
      }
    },
    remove: (name: string) => rmSync(join(path, name), { force: true }),
    erase: () => rmSync(path, { recursive: true, force: true }),
  }
}
