import { RunwareError, runwareFailure } from '#packages/models'

const NOT_ABOUT_MODEL = /invalidApiKey|insufficient|credit|balance/i
const NO_MODEL =
  /\bmodel\b[^.]*(?:not (?:found|available|supported|enabled|allowed|accessible)|does not exist|doesn['’]t exist|unknown|invalid|isn['’]t available)/i

/** Whether Runware refused a task because the account lacks its model. */
export function notServed(error: unknown): error is RunwareError {
  if (!(error instanceof RunwareError)) return false
  const { code = '', parameter, said: reason = '', message } = error
  if (NOT_ABOUT_MODEL.test(code)) return false
  return parameter === 'model' || /model/i.test(code) || NO_MODEL.test(`${reason}. ${message}`)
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
