import { type Checked, errorLines, SHOWN } from '../texts.ts'
import type { CheckErrors, CheckFine, CheckResult } from '../types/check.ts'

/** What a check came to that found these errors. */
export function resultOf(errors: string[]): CheckFine | CheckErrors {
  return errors.length === 0 ? { ok: true } : errorsOf(errors)
}

/** The same where there is at least one. */
export function errorsOf(errors: string[]): CheckErrors {
  return { ok: false, lines: errors.slice(0, SHOWN), more: Math.max(0, errors.length - SHOWN) }
}

/** A check as whoever makes the extension reads it; `fine` is its word when nothing is wrong. */
export function linesOf(what: Checked, result: CheckResult, fine: string): string[] {
  if (result.ok) return [`${what}: ${fine}.`]
  if (result.ok === null) return [`${what}: not checked: ${result.why}.`]
  return errorLines(what, result)
}
