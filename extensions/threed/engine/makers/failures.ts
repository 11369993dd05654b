import { isRecord } from '#packages/contracts'
import { RunwareError, runwareFailure } from '#packages/models'

const NOT_ABOUT_MODEL = /invalidApiKey|insufficient|credit|balance/i
const NO_MODEL =
  /\bmodel\b[^.]*(?:not (?:found|available|supported|enabled|allowed|accessible)|does not exist|doesn['’]t exist|unknown|invalid|isn['’]t available)/i

/** Whether Runware refused a task because the account lacks its model. */
export function notServed(error: unknown): boolean {
  if (!(error instanceof RunwareError)) return false
  const { code = '', parameter, said: reason = '', message } = error
  if (NOT_ABOUT_MODEL.test(code)) return false
  return parameter === 'model' || /model/i.test(code) || NO_MODEL.test(`${reason}. ${message}`)
}

/** Nobody was reached, so nothing was asked for and nothing can have been charged. */
export function neverSent(error: unknown): boolean {
  if (!isRecord(error)) return false
  const { syscall, code, cause, errors } = error
  if (syscall === 'connect' || syscall === 'getaddrinfo') return true
  if (code === 'UND_ERR_CONNECT_TIMEOUT') return true
  return Array.isArray(errors) && errors.length > 0 ? errors.every(neverSent) : neverSent(cause)
}

/** The failure, with what explains it to the person. */
export function explained(error: unknown, stage: 'send' | 'job'): unknown {
  if (!(error instanceof RunwareError)) return error
  return Object.assign(error, { failure: runwareFailure(error, stage) })
}

export function wordsOf(error: unknown): string {
  if (error instanceof RunwareError && error.said) return error.said
  return error instanceof Error ? error.message : String(error)
}
