import type { NormaliseOptions } from '../types/index.ts'
import { digest } from './digest.ts'
import { SECRET_FIELD } from './field-names.ts'
import { hasLongNumber, parseLongAsText } from './long-numbers.ts'
import { stabiliseText, stabiliseValue } from './stabilise.ts'

const FORM = /^[\w.%+-]+=[^&]*(?:&[\w.%+-]+=[^&]*)*$/

/** A request’s body, normalised by its kind; undefined for none. */
export async function bodyOf(
  body: RequestInit['body'],
  options: NormaliseOptions,
): Promise<unknown> {
  if (body === undefined || body === null) return undefined
  if (typeof body === 'string') return textBody(body, options)
  if (body instanceof URLSearchParams) return stabiliseValue(Object.fromEntries(body), options)
  if (body instanceof FormData) return { form: await formFields(body, options) }
  if (body instanceof Blob) return { bytes: await blobDigest(body) }
  if (body instanceof ArrayBuffer) return { bytes: digest(new Uint8Array(body)) }
  if (ArrayBuffer.isView(body)) {
    return { bytes: digest(new Uint8Array(body.buffer, body.byteOffset, body.byteLength)) }
  }
  return { unread: Object.prototype.toString.call(body) }
}

function textBody(text: string, options: NormaliseOptions): unknown {
  let value: unknown
  try {
    value = hasLongNumber(text) ? parseLongAsText(text) : JSON.parse(text)
  } catch {
    if (!FORM.test(text)) return stabiliseText(text, options)
    value = Object.fromEntries(new URLSearchParams(text))
  }
  return stabiliseValue(value, options)
}

async function formFields(
  form: FormData,
  options: NormaliseOptions,
): Promise<Record<string, unknown>> {
  const fields = [...form].filter(([name]) => !SECRET_FIELD.test(name))
  const normal = fields.map(async ([name, value]) => {
    if (typeof value === 'string') return [name, stabiliseText(value, options)] as const
    const file = {
      name: stabiliseText(value.name, options),
      type: value.type,
      bytes: await blobDigest(value),
    }
    return [name, file] as const
  })
  return Object.fromEntries(await Promise.all(normal))
}

async function blobDigest(blob: Blob): Promise<string> {
  return digest(new Uint8Array(await blob.arrayBuffer()))
}
