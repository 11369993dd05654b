import { appendFileSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'

/** One start of a coding helper’s program. */
export interface HelperStart {
  pid: number
  args: string[]
  folder: string
  env: Record<string, string>
  /** What it was told, line by line. */
  told: Record<string, unknown>[]
  /** The directives that it found in its folder by itself. */
  found: string[]
}

/**
 * Puts a coding helper’s program for tests into a home, where the engine finds it before any other.
 * `program` is the script that plays it, with `playedHelper`.
 */
export function helperProgram<Fake>(
  home: string,
  { id, name, program }: { id: string; name: string; program: string },
  fake: Fake,
) {
  const bin = join(home, 'helpers', id, 'node_modules', '.bin', name)
  const [script, heard] = [`${bin}.json`, `${bin}.log`]
  mkdirSync(dirname(bin), { recursive: true })
  writeFileSync(heard, '')
  const play = (next: Fake) => writeFileSync(script, JSON.stringify(next))
  play(fake)
  const command = [process.execPath, program, script, heard].map((word) => `'${word}'`).join(' ')
  writeFileSync(bin, `#!/bin/sh\nexec ${command} "$@"\n`, { mode: 0o755 })

  return {
    bin,
    /** From its next start on. */
    play,
    /** Each start so far. */
    starts(): HelperStart[] {
      const starts = new Map<number, HelperStart>()
      for (const line of readFileSync(heard, 'utf8').split('\n').filter(Boolean)) {
        const { pid, told, found, ...start } = JSON.parse(line)
        if (told) starts.get(pid)?.told.push(told)
        else if (found) starts.get(pid)?.found.push(found)
        else starts.set(pid, { pid, ...start, told: [], found: [] })
      }
      return [...starts.values()]
    },
  }
}

/** The program’s own side: what it is to play, and where it notes what it is told. */
export function playedHelper<Fake>() {
  const [script = '', heard = '', ...args] = process.argv.slice(2)
  const fake: Fake = JSON.parse(readFileSync(script, 'utf8'))
  const note = (fields: object) =>
    appendFileSync(heard, `${JSON.stringify({ pid: process.pid, ...fields })}\n`)
  note({ args, folder: process.cwd(), env: process.env })
  return {
    fake,
    args,
    told: (told: object) => note({ told }),
    found: (found: string) => note({ found }),
  }
}
