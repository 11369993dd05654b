import { spawn } from 'node:child_process'

const WAIT_SECONDS = 2

/** What such threads wait for, in Node’s words. */
const WAITS = /^(?:FSReq|GetAddrInfo)/

/**
 * Ends this process, last of all. Node waits there for all its threads, and one that reads a file of
 * a drive that no longer answers never comes back, nor for seconds one that asks for a name on a dead
 * network: then the system ends the process.
 */
export function leave(code: number): never {
  const mayHang = process.getActiveResourcesInfo().some((what) => WAITS.test(what))
  if (mayHang && process.platform !== 'win32') {
    const ending = `sleep ${WAIT_SECONDS}; kill -9 $PPID`
    spawn('sh', ['-c', ending], { detached: true, stdio: 'ignore' }).unref()
  }
  process.exit(code)
}
