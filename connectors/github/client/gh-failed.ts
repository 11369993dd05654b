/*
 * Turns what gh printed into an error with a status, by matching its text; the exit code isn't
 * looked at. `throughGh` calls it once a run has ended with a code other than 0.
 */
import { blocked, TessaryError } from '#packages/contracts'
import {
  type ConnectorKit,
  offline,
  type ProgramResult,
  slowDown,
  stoppedTaking,
} from '#packages/engine'

const DETAIL_LETTERS = 300
/**
 * No time is read from gh's text, so the wait is fixed.
 */
const WAIT_SECONDS = 60

/** A failed run of gh as the person reads it. The first that fits wins, so the order counts. */
export function ghFailed(
  kit: Pick<ConnectorKit, 'name' | 'stopped'>,
  { out, err }: ProgramResult,
  what: string,
): TessaryError {
  // Errors come first, so the cut at 300 letters drops them last.
  const output = `${err}\n${out}`
  const detail = output.trim().slice(0, DETAIL_LETTERS)
  if (/HTTP 404|Not Found/i.test(output)) {
    return new TessaryError(`${what} isn’t on GitHub, or your account can’t see it.`, {
      fix: 'Check the name, and that your GitHub account can see it.',
      detail,
      status: 404,
    })
  }
  if (/HTTP 401|auth login|not logged/i.test(output)) return stoppedTaking(kit)
  if (/HTTP 429|rate limit/i.test(output)) return slowDown(kit, WAIT_SECONDS)
  if (/HTTP 403/i.test(output)) {
    return blocked('GitHub didn’t allow that.', 'Check your access to that repository.')
  }
  return offline(kit, detail)
}
