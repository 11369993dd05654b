/** A helper’s own session id stands on command lines and in file names, so it has a narrow form. */
const SESSION_ID = /^[A-Za-z0-9][A-Za-z0-9._-]*$/

export function isSessionId(id: string): boolean {
  return SESSION_ID.test(id)
}
