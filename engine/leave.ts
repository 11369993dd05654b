import { spawn } from 'node:child_process'

const WAIT_SECONDS = 2

/**
 * Ends this process, last of all. Node waits there for all its threads, and one that reads a file of
 * a drive that no longer answers never comes back: then the system ends the process.
 */
export function leave(code: number): never {
  const isReading = process.getActiveResourcesInfo().some((what) => what.startsWith('FSReq'))
  if (isReading && process.platform !== 'win32') {
    const ending = `sleep ${WAIT_SECONDS}; kill -9 $PPID`
    spawn('sh', ['-c', ending], { detached: true, stdio: 'ignore' }).unref()
  }
  process.exit(code)
}
