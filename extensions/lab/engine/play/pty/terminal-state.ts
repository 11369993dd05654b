import { lab } from '../../state/lab.ts'
import { familyOf, frontOf } from './family.ts'
import { statOf, textOf } from './terminal-processes.ts'
import { printedBy } from './terminal-program.ts'

/** Where the kernel lets a process sleep that reads from its terminal, on Linux and Macs. */
const READS = /^(?:ttyin|ttyrd|n_tty_read|wait_woken|tty_read)/
/** And one that waits for several things, as line editors do for keys. */
const POLLS = /select|poll/

/** Whether the terminal’s foreground program waits for an answer. Null when that can’t be told. */
export async function waitsOnTerminal(tty: string): Promise<boolean | null> {
  const { options } = lab()
  if (options.waitsOnTerminal) return options.waitsOnTerminal(tty)
  const channels = await frontChannels(tty)
  if (channels.length === 0) return null
  if (channels.some((channel) => READS.test(channel))) return true
  return channels.some((channel) => POLLS.test(channel)) && (await termRaw(tty)) === true
}

/** Whether the terminal is in raw mode, as line editors have it. Null when that can’t be told. */
export async function termRaw(tty: string): Promise<boolean | null> {
  const { options } = lab()
  if (options.termRaw) return options.termRaw(tty)
  if (!tty || process.platform === 'win32') return null
  const file = process.platform === 'darwin' ? '-f' : '-F'
  return rawIn(await printedBy('stty', [file, tty, '-a']))
}

/** Whether another program than the shell `pid` holds the terminal. Null when that can’t be told. */
export async function terminalBusy(tty: string, pid: number): Promise<boolean | null> {
  const { options } = lab()
  if (options.terminalBusy) return options.terminalBusy(tty, pid)
  const family = await familyOf(tty)
  return family.length === 0 ? null : frontOf(family, pid) !== undefined
}

/** Where the foreground’s processes sleep, "none" for a busy one. Without those that the system doesn’t tell of. */
async function frontChannels(tty: string): Promise<string[]> {
  if (!tty || process.platform === 'win32') return []
  const channels =
    process.platform === 'linux'
      ? (await familyOf(tty))
          .filter(({ pgid, tpgid }) => pgid === tpgid)
          .map(({ pid }) => (statOf(`${pid}`).state === 'R' ? 'none' : textOf(pid, 'wchan')))
      : frontIn(await printedBy('ps', ['-t', tty.replace(/^\/dev\//, ''), '-o', 'stat=,wchan=']))
  return channels.filter((channel) => !['', '-', '0'].includes(channel))
}

/** "S+   ttyin": a plus marks the foreground. */
function frontIn(printed: string): string[] {
  const rows = printed.split('\n').map((line) => line.trim().split(/\s+/))
  return rows.flatMap(([state, channel]) => (state?.includes('+') && channel ? [channel] : []))
}

function rawIn(printed: string): boolean | null {
  const flag = /(?:^|\s)(-?)icanon\b/.exec(printed)
  return flag ? flag[1] === '-' : null
}
