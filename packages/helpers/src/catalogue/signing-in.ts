import { messageOf, present } from '#packages/contracts'
import type { HelperDriver } from '../types.ts'
import type { RunningJob } from './setup-jobs.ts'
import type { SetupJob } from './types.ts'

const LINK = /https?:\/\/[^\s<>"'`]*[^\s<>"'`.,;:!?)\]]/
const CODE = /\b[A-Z0-9]{4,5}-[A-Z0-9]{4,5}\b/
/** "Paste the code here >" */
const ASKS = /\bpaste\b.*\bcode\b|\bcode\b.*>$/i

/** Signs a helper in, with `bin` or the program that its driver finds. */
export function signInHelper(job: RunningJob, driver: HelperDriver, bin?: string): void {
  const told: Pick<SetupJob, 'link' | 'code' | 'asks'> = {}
  const login = driver.login({
    bin,
    onLine(line) {
      told.link ??= LINK.exec(line)?.[0]
      // What looks like one from Claude Code is none: there the page shows the code.
      if (driver.ID !== 'claude-code') told.code ??= CODE.exec(line.replace(LINK, ''))?.[0]
      told.asks ||= ASKS.test(line) || undefined
      job.say(line, present({ ...told }))
    },
  })
  job.runs(login)

  const fail = (line: string) => job.end({ ended: 'failed', failed: { line } })
  login.done.then(
    ({ ok, said }) => {
      if (job.letGo()) return job.end({ ended: 'stopped' })
      if (ok) return job.end({ ended: 'signed_in', said: said || `Signed in to ${driver.NAME}.` })
      fail(said || `${driver.NAME} stopped without signing in.`)
    },
    (error) => {
      job.letGo()
      fail(messageOf(error))
    },
  )
}
