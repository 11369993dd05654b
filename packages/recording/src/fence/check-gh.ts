import { isDeepStrictEqual } from 'node:util'
import type { Programs } from '#packages/engine'
import type { AllowedAccounts, RecordedCall } from '../types/index.ts'
import { isSame } from './accounts.ts'
import { FenceRefused } from './fence-refused.ts'
import { programName } from './refused-program.ts'

/** Asks gh who it is signed in as. */
const GH_LOGIN = ['api', 'user', '--jq', '.login']
const WAIT_MS = 15_000

/** Throws a `FenceRefused` when gh is signed in as anybody but the allowed login. */
export async function checkGh(
  programs: Pick<Programs, 'exec'>,
  { gh: allowed }: AllowedAccounts,
): Promise<void> {
  if (!allowed) return
  const { code, out } = await programs.exec('gh', GH_LOGIN, { timeout: WAIT_MS })
  if (code !== 0 || !out.trim()) {
    throw new FenceRefused(
      `The engine won’t start under this flow: gh on this Mac didn’t say who it is signed in as (gh api user), and the flow’s fence allows gh only as ${allowed}`,
    )
  }
  if (isSame(out, allowed)) return
  throw new FenceRefused(
    `The engine won’t start under this flow: gh on this Mac is signed in as another login than the one the flow’s fence allows (${allowed})`,
  )
}

/** Whether a call is the one that `checkGh` makes. */
export function asksGhLogin(call: RecordedCall): boolean {
  if (call.seam !== 'exec' || programName(call.request.cmd) !== 'gh') return false
  return isDeepStrictEqual(call.request.args, GH_LOGIN)
}
