import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'

/** What it does about one message: says words, prints a line, uses a tool, or asks to use one. */
export type Play =
  | string
  | { type: string; [field: string]: unknown }
  | { tool: string; input?: object; output?: string; failed?: boolean; ms?: number }
  | { asks: string; input?: object; output?: string }

export interface FakeClaude {
  /** One for each message of the person, in their order; "Hi" when none is left. */
  plays?: Play[][]
  signedOut?: boolean
  help?: string
  /** Error lines for which it ends at once, by the flag that it is given. */
  refuses?: Record<string, string>
  /** What its cloud commands print. */
  cloud?: { out?: string; err?: string; exit?: number }
}

export interface ClaudeStart {
  args: string[]
  folder: string
  env: Record<string, string>
  /** What it was told, line by line. */
  told: Record<string, unknown>[]
}

/**
 * Puts a Claude Code for tests into a home, where the engine finds it before any other: a small
 * program that speaks the real wire, for turns, sign-in and help. It is signed in, replays each
 * message, answers and ends with its input.
 */
export function fakeClaude(home: string, fake: FakeClaude = {}) {
  const bin = join(home, 'helpers', 'claude-code', 'node_modules', '.bin', 'claude')
  const [script, heard] = [`${bin}.json`, `${bin}.log`]
  const program = join(import.meta.dirname, 'program.ts')
  mkdirSync(dirname(bin), { recursive: true })
  writeFileSync(heard, '')
  const play = (next: FakeClaude) => writeFileSync(script, JSON.stringify(next))
  play(fake)
  const command = [process.execPath, program, script, heard].map((word) => `'${word}'`).join(' ')
  writeFileSync(bin, `#!/bin/sh\nexec ${command} "$@"\n`, { mode: 0o755 })

  return {
    bin,
    /** From its next start on. */
    play,
    /** Each start so far. */
    starts(): ClaudeStart[] {
      const starts = new Map<number, ClaudeStart>()
      for (const line of readFileSync(heard, 'utf8').split('\n').filter(Boolean)) {
        const { pid, told, ...start } = JSON.parse(line)
        if (told) starts.get(pid)?.told.push(told)
        else starts.set(pid, { ...start, told: [] })
      }
      return [...starts.values()]
    },
  }
}
