import { type FailureRecord, isRecord, parseJson, present } from '#packages/contracts'
import { parseFailure, rawWords } from '#packages/contracts/explain.ts'
import { Clock } from '#packages/store'
import { AiError } from './ai-error.ts'
import { nonEmptyText } from './non-empty-text.ts'

const MOST_LETTERS = 2000
/** What the engine’s own answers pass on as it is. */
const PASSED_ON = new Set([400, 401, 402, 403, 404])

interface ReadError {
  message: string
  failure: FailureRecord
}

/** The error of an answer that isn’t OK, whose body nobody has read. */
export async function errorOf(response: Response): Promise<AiError> {
  const { status, statusText, headers } = response
  const text = await response.text().catch(() => statusText)
  const { message, failure } = readError(status, text, headers.get('retry-after'))
  return new AiError(`OpenRouter: ${message}`, {
    status: PASSED_ON.has(status) ? status : 502,
    failure,
  })
}

/** What OpenRouter’s error answer says, in words and as a record. */
export function readError(status: number, text: string, retryAfter?: string | null): ReadError {
  const plain = text.slice(0, MOST_LETTERS) || `HTTP ${status}`
  const failure: FailureRecord = present({
    via: 'openrouter' as const,
    stage: 'send' as const,
    status,
    message: plain,
    retryAfter: retryAfterOf(retryAfter),
  })
  const body = parseJson(text)
  const error = isRecord(body) ? body.error : undefined
  if (error === undefined || error === null) return { message: plain, failure }

  const own = isRecord(error) ? nonEmptyText(error.message) : nonEmptyText(error)
  const read: ReadError = { message: own ?? plain, failure }
  failure.message = read.message
  readIssues(read)
  if (isRecord(error) && isRecord(error.metadata)) readMetadata(read, error.metadata)
  const parameter = failure.parameter ?? parseFailure(failure.message, 'openrouter').parameter
  if (parameter) failure.parameter = parameter
  return read
}

/** OpenRouter’s own check of a request gives a list of issues, written as JSON. */
function readIssues(read: ReadError) {
  const { message, failure } = read
  const parsed = message.trimStart().startsWith('[') ? parseJson(message) : undefined
  const list: unknown[] = Array.isArray(parsed) ? parsed : []
  const issues = list.filter(isRecord).map((issue) => ({
    message: nonEmptyText(issue.message),
    path: Array.isArray(issue.path) ? issue.path.join('.') : '',
    code: nonEmptyText(issue.code),
  }))
  if (issues.length === 0 || issues.length < list.length || !issues.every((one) => one.message)) {
    return
  }
  read.message = issues
    .map((issue) => [issue.path, issue.message].filter(Boolean).join(': '))
    .join('; ')
  failure.message = read.message
  const parameter = issues.find(({ path }) => path)?.path
  if (parameter) failure.parameter = parameter
  if (issues[0]?.code) failure.code = issues[0].code
}

/** What the provider behind OpenRouter said. */
function readMetadata(read: ReadError, metadata: Record<string, unknown>) {
  const { failure } = read
  const provider = nonEmptyText(metadata.provider_name)
  const type = nonEmptyText(metadata.error_type)
  const providerCode = metadata.provider_code
  if (type) failure.type = type
  if (typeof providerCode === 'string' || typeof providerCode === 'number') {
    failure.code = String(providerCode)
  }
  if (provider) failure.upstream = provider

  const raw = rawWords(metadata.raw)
  if (raw) {
    const { code, param, message } = raw
    if (code) failure.code ??= code
    if (param) failure.parameter = param
    failure.message = message
    if (read.message.includes(message)) return
    const head = provider ? `${read.message} (${provider})` : read.message
    read.message = [head, code, message].filter(Boolean).join(': ')
    return
  }
  const { reasons } = metadata
  if (!Array.isArray(reasons) || reasons.length === 0) return
  const flagged = nonEmptyText(metadata.flagged_input)
  read.message = `${read.message}: ${reasons.join('; ')}${flagged ? ` (“${flagged}”)` : ''}`
  failure.message = read.message
}

/** Seconds, from a number or a date. */
function retryAfterOf(header: string | null | undefined): number | undefined {
  if (!header) return undefined
  const seconds = Number(header)
  if (Number.isFinite(seconds)) return Math.max(0, seconds)
  const until = Date.parse(header)
  if (Number.isNaN(until)) return undefined
  return Math.max(0, Math.round((until - Clock.now()) / 1000))
}
