import { execFile, spawn } from 'node:child_process'
import { cleanEnv } from './program-env.ts'
import type { ToolStart } from './types.ts'

/** Starts a program and tells whether it worked. */
export type Starter = (program: string, args: string[]) => Promise<boolean>

const LIMIT_MS = 30_000
const SETTLED_MS = 3_000

/** Opens a web page in the person’s browser, on every system; tells whether it could. */
export async function openPage(
  link: string,
  { platform = process.platform, run = startAndLeave }: { platform?: string; run?: Starter } = {},
): Promise<boolean> {
  // A link may come from an outside service: a file or a program behind it is never opened.
  if (!/^https?:\/\//i.test(link)) return false
  const { cmd, args } = openerOf(link, platform)
  return run(cmd, args)
}

/** The start of the system’s own program for a file, a folder or a web page. */
export function openerOf(target: string, platform: string = process.platform): ToolStart {
  if (platform === 'darwin') return { cmd: 'open', args: [target] }
  // explorer.exe takes a link apart at its "=" and ",".
  if (platform === 'win32') {
    return { cmd: 'rundll32.exe', args: ['url.dll,FileProtocolHandler', target] }
  }
  return { cmd: 'xdg-open', args: [target] }
}

/** Waits for the program’s end, which is stopped after 30 seconds. */
export function runToEnd(program: string, args: string[]): Promise<boolean> {
  return new Promise<boolean>((resolve) => {
    const options = { env: cleanEnv(), timeout: LIMIT_MS, killSignal: 'SIGKILL' } as const
    execFile(program, args, options, (error) => resolve(!error))
  }).catch(unstartable)
}

/**
 * For a program that may turn into the browser itself and run on for hours: it is never
 * stopped, and counts as working when it hasn’t failed within some seconds.
 */
export function startAndLeave(program: string, args: string[]): Promise<boolean> {
  return new Promise<boolean>((resolve) => {
    const child = spawn(program, args, { env: cleanEnv(), detached: true, stdio: 'ignore' })
    const settled = setTimeout(() => resolve(true), SETTLED_MS)
    const finish = (worked: boolean) => {
      clearTimeout(settled)
      resolve(worked)
    }
    child.on('error', () => finish(false))
    child.on('exit', (code) => finish(code === 0))
    child.unref()
  }).catch(unstartable)
}

/** Node throws at some failures to start, such as a name with a NUL in it. */
function unstartable() {
  return false
}
