import { execFile } from 'node:child_process'
import { readFile } from 'node:fs/promises'
import { setTimeout as wait } from 'node:timers/promises'
import { promisify } from 'node:util'
import type { HelperId } from '../types.ts'

/*
 * A helper outlives an engine that crashed, and goes on changing files that nobody watches. Whoever
 * kept its process id ends it at the next start, by then perhaps another program’s id: a helper is
 * known by the words that its driver always puts on its command line.
 */

const LOOK_MS = 100
/** How long it may take to end by itself. */
const PATIENCE_MS = 3_000

const WORDS: Record<HelperId, RegExp[]> = {
  'claude-code': [
    /claude/i,
    /(^|\s)--permission-prompt-tool\s+stdio(\s|$)/,
    /(^|\s)--output-format\s+stream-json(\s|$)/,
  ],
  codex: [/codex/i, /(^|\s)app-server(\s|$)/],
}

/** Whether a command line, its words joined by blanks, is that of a turn of this helper. */
export function isHelper(command: string, helper: HelperId): boolean {
  return WORDS[helper].every((words) => words.test(command))
}

/** Ends the process if it is this helper; answers, once it has ended, whether it was. */
export async function endLeftOver(pid: number, helper: HelperId): Promise<boolean> {
  const runs = async () => isHelper(await commandOf(pid), helper)
  if (!(await runs())) return false
  signal(pid, 'SIGTERM')
  for (let waited = 0; waited < PATIENCE_MS; waited += LOOK_MS) {
    await wait(LOOK_MS)
    if (!(await runs())) return true
  }
  signal(pid, 'SIGKILL')
  return true
}

/** Empty when there is no such process. */
async function commandOf(pid: number): Promise<string> {
  try {
    if (process.platform === 'linux') {
      return (await readFile(`/proc/${pid}/cmdline`, 'utf8')).replaceAll('\0', ' ')
    }
    const [program, args] = lookUp(pid)
    return (await promisify(execFile)(program, args, { windowsHide: true })).stdout
  } catch {
    return ''
  }
}

function lookUp(pid: number): [program: string, args: string[]] {
  if (process.platform !== 'win32') return ['ps', ['-ww', '-o', 'command=', '-p', String(pid)]]
  const look = `(Get-CimInstance Win32_Process -Filter 'ProcessId=${pid}').CommandLine`
  return ['powershell.exe', ['-NoProfile', '-NonInteractive', '-Command', look]]
}

function signal(pid: number, name: NodeJS.Signals) {
  try {
    process.kill(pid, name)
  } catch {
    // It ended just now.
  }
}
