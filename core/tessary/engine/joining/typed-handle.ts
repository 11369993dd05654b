import { readHandle, TessaryError } from '#packages/contracts'
import { personOf } from '../device/records.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** The handle that was typed; throws when it can’t be one. */
export function handleTyped(typed: string): string {
  const handle = readHandle(typed)
  if (handle) return handle
  throw new TessaryError(
    'A handle is 3 to 24 lower-case letters, digits, dots or underscores, starting with a letter or a digit.',
    { status: 400 },
  )
}

/** For a home that is about to take a handle. */
export function checkNoHandle(n: FeatureState) {
  const person = personOf(n)
  if (!person) return
  throw new TessaryError(
    `This home is in the Tessary already, as @${person.handle}. A handle is never changed.`,
    { status: 403 },
  )
}

export function nobodys(handle: string) {
  return new TessaryError(`@${handle} isn’t anyone’s yet.`, {
    fix: 'Go back and press Confirm to make it yours.',
    status: 404,
  })
}
