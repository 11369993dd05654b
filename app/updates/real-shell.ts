import { spawn } from 'node:child_process'
import { accessSync, constants } from 'node:fs'
import { realExec } from '#packages/compute-providers'
import { find } from '#packages/os'
import type { UpdateShell } from './types.ts'

/** What updates do on this computer. */
export const realShell: UpdateShell = {
  has: (program) => Boolean(find(program)),
  writable(path) {
    try {
      accessSync(path, constants.W_OK)
      return true
    } catch {
      return false
    }
  },
  async unzip(zip, folder) {
    // Unlike unzip it keeps what a Mac’s bundle is signed with.
    const { code, stderr } = await realExec('ditto', ['-x', '-k', zip, folder])
    if (code !== 0) throw new Error(`${zip} couldn’t be unpacked: ${stderr.trim()}`)
  },
  detach(program, args) {
    const child = spawn(program, args, { detached: true, stdio: 'ignore' })
    child.on('error', (error) => console.error('update:', error.message))
    child.unref()
  },
  async run(program, args) {
    const { code, stderr } = await realExec(program, args)
    return { code, err: stderr }
  },
}
