import { isRecord } from '../is-record.ts'
import { parseJson } from '../parse-json.ts'
import { present } from '../present.ts'

interface RawWords {
  code?: string
  message: string
  param?: string
}

export const RAW_MOST = 2_000

/** What a service’s error body says: JSON of several shapes, or plain words. Null when it is empty. */
export function rawWords(raw: unknown): RawWords | null {
  if (raw === undefined || raw === null || raw === '') return null
  const body = typeof raw === 'string' ? parseJson(raw) : raw
  if (body === undefined) return { message: String(raw).trim().slice(0, RAW_MOST) }

  const error = isRecord(body) ? (body.error ?? body) : body
  if (typeof error === 'string') return { message: error.slice(0, RAW_MOST) }
  const { code, status, message, param } = isRecord(error) ? error : {}
  return present({
    code: text(code) ?? text(status),
    message: text(message) ?? JSON.stringify(error).slice(0, RAW_MOST),
    param: text(param),
  })
}

function text(value: unknown) {
  return typeof value === 'string' ? value : undefined
}
