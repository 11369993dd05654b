/*
 * Services wrap each other’s words: "OpenRouter: HTTP 400: {…}", "Runware: lumaai responded with HTTP
 * 422: …". Each step takes off one wrapper and keeps what it tells; their order is part of the rules.
 */

import { messageOf } from '../errors.ts'
import { isRecord } from '../is-record.ts'
import { present } from '../present.ts'
import { CODES } from './codes.ts'
import { makerName } from './makers.ts'
import { RAW_MOST, rawWords } from './raw-words.ts'
import { paramIn } from './refused-field.ts'
import type { FailureRecord, FailureVia } from './types.ts'

const SERVICES: Record<string, FailureVia> = {
  Runware: 'runware',
  OpenRouter: 'openrouter',
  ElevenLabs: 'elevenlabs',
}
const SERVICE_PREFIX =
  /^(?:OpenRouter|Runware|ElevenLabs)(?: returned \d{3}| didn['’]t accept this key)?:\s*/i
const JOB_PREFIX = /^(?:Video generation (?:failed|cancelled|expired)(?::\s*|\s+|$))+/i
const CAMEL_CASE = /^(?:[A-Z][a-z]+|[a-z]+)[A-Z]\w+$/

/** Reads what a failure’s text tells. */
export function parseFailure(text: string, via: FailureVia = 'openrouter'): FailureRecord {
  const whole = text.trim()
  const service = /^(?:Runware|OpenRouter|ElevenLabs)\b/.exec(whole)?.[0] ?? ''
  const status = /(?:HTTP|returned|answered)\s*\b(\d{3})\b/.exec(whole)?.[1]
  const record: FailureRecord = { via: SERVICES[service] ?? via, message: whole }
  if (status) record.status = Number(status)
  if (/^Video generation (?:failed|cancelled|expired)/i.test(whole)) record.stage = 'job'

  record.message = whole
    .replace(SERVICE_PREFIX, '')
    .replace(/^HTTP \d{3}:\s*/i, '')
    .replace(JOB_PREFIX, '')
  for (const unwrap of [jsonBody, moderation, makersAnswer, bracketedCode, blocker]) unwrap(record)
  for (const unwrap of [passedOn, leadingCode]) unwrap(record)
  nameField(record, /^Runware returned \d{3}:/.test(whole))
  record.message = record.message.trim() || whole
  return present(record)
}

/** The record of anything thrown: its own `failure`, else what its message tells. */
export function failureOf(thrown: unknown, via: FailureVia): FailureRecord {
  const { failure, code } = isRecord(thrown) ? thrown : {}
  if (isFailure(failure)) return failure
  const record = parseFailure(messageOf(thrown), via)
  return typeof code === 'string' && /^E[A-Z]+$/.test(code) ? { ...record, code } : record
}

function isFailure(value: unknown): value is FailureRecord {
  return isRecord(value) && typeof value.via === 'string' && typeof value.message === 'string'
}

function jsonBody(record: FailureRecord) {
  const text = record.message.trimEnd()
  const start = text.indexOf('{')
  if (start < 0 || !text.endsWith('}')) return
  const body = text.slice(start)
  const words = rawWords(body)
  // Words that aren’t JSON come back as they were.
  if (!words || words.message === body.slice(0, RAW_MOST)) return
  if (words.code) record.code = words.code
  record.message = words.message
}

function moderation(record: FailureRecord) {
  const match =
    /^Invalid content detected\. The generated content was flagged and rejected by (.+?)['’]s content moderation system\.?(?:\s*:\s*(.*))?$/s.exec(
      record.message,
    )
  if (!match) return
  record.upstream ??= makerName(match[1] ?? '')
  record.message = match[2]?.trim() || record.message
}

/** "klingai responded with HTTP 400: …"; after a full stop come only Runware’s own words. */
function makersAnswer(record: FailureRecord) {
  const match = /^([a-z][\w-]*) responded(?: with HTTP(?:\s+(\w+))?)?\s*([.:])\s*(.*)$/is.exec(
    record.message,
  )
  if (!match) return
  const [, maker = '', code, mark, rest] = match
  record.upstream ??= makerName(maker)
  if (code && !/^\d+$/.test(code)) record.code ??= code
  if (mark === ':') record.message = rest?.trim() || record.message
}

function bracketedCode(record: FailureRecord) {
  const match = /^\[([\w.]+)\]\s+(.+)$/s.exec(record.message)
  if (!match) return
  record.code ??= match[1]?.split('.').at(-1)
  record.message = match[2] ?? ''
}

function blocker(record: FailureRecord) {
  const maker = /^([A-Z][\w-]*) blocked this request/.exec(record.message)?.[1]
  if (maker) record.upstream ??= makerName(maker)
}

function passedOn(record: FailureRecord) {
  const match = /^Provider returned error(?: \(([^)]+)\))?:?(?:\s+(.*))?$/is.exec(record.message)
  if (!match) return
  if (match[1]) record.upstream = match[1].trim()
  record.message = match[2]?.trim() || record.message
}

function leadingCode(record: FailureRecord) {
  const [, word = '', rest = ''] = /^([a-z][\w.]*?):\s+(.+)$/is.exec(record.message) ?? []
  if (!CODES.has(word) && !CAMEL_CASE.test(word)) return
  record.code ??= word
  record.message = rest
}

/** Runware’s own sentences end in the field: "Runware returned 400: … (inputs.frameImages)". */
function nameField(record: FailureRecord, runwares: boolean) {
  const message = record.message.trim()
  const last = runwares ? /\s\(([\w./[\]-]+)\)$/.exec(message)?.[1] : undefined
  const field = last ?? paramIn(message)
  if (!field) return
  record.parameter = field
  const ending = `(${field})`
  if (message.endsWith(ending)) record.message = message.slice(0, -ending.length)
}
