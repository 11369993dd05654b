import { TessaryError } from '#packages/contracts'

/** A refusal that the person can do something about. */
export function refused(line: string, fix?: string): TessaryError {
  return new TessaryError(line, { fix, status: 400 })
}
