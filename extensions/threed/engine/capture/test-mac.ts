import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TestContext } from 'node:test'
import { exec, type ProgramResult } from '#packages/engine'
import { MAC_TOOLS } from './mac-tools.ts'
import { type ThisMac, thisMac } from './this-mac.ts'

const DONE: ProgramResult = { code: 0, out: '', err: '' }

/**
 * Puts a Mac in the place of this computer, for the engine in hand. What its compiler writes is
 * `program`, a shell script; `answers` are those of other programs, by how their call begins.
 */
export function playMac(
  t: TestContext,
  program: string,
  { answers = {}, ...more }: Partial<ThisMac> & { answers?: Record<string, ProgramResult> } = {},
) {
  const folder = mkdtempSync(join(tmpdir(), 'threed-mac-'))
  t.after(() => rmSync(folder, { recursive: true }))
  const write = (path: string, script: string) => {
    writeFileSync(path, `#!/bin/sh\n${script}`)
    chmodSync(path, 0o755)
  }
  for (const { source } of Object.values(MAC_TOOLS)) writeFileSync(join(folder, source), 'one')
  const sandbox = join(folder, 'sandbox-exec')
  write(sandbox, 'shift 2; exec "$@"')

  const calls: string[] = []
  const mac: ThisMac = {
    platform: 'darwin',
    darwin: 23,
    sandbox,
    sources: folder,
    home: folder,
    async exec(name, args, options) {
      if (!name.startsWith('/usr/bin/')) return exec(name, args, options)
      const call = [name.slice('/usr/bin/'.length), ...args].join(' ')
      calls.push(call)
      const answer = Object.entries(answers).find(([start]) => call.startsWith(start))?.[1]
      if (!answer && args[0] === '--sdk') write(args.at(-1) ?? '', program)
      return answer ?? DONE
    },
    ...more,
  }
  Object.assign(thisMac(), mac)
  return { calls, folder }
}
