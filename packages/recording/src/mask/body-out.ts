import { wordsOf } from '../normal/content-type.ts'
import type { Mask } from '../types/index.ts'

type Body = NonNullable<RequestInit['body']>

/** A request’s body in real values; the same object where nothing changes. */
export function bodyOut(body: Body, mask: Mask, type: string | null = null): Body {
  if (typeof body === 'string') {
    return type?.includes('x-www-form-urlencoded') ? fieldsOut(body, mask) : mask.unswapWords(body)
  }
  if (body instanceof URLSearchParams) return queryOut(body, mask)
  if (body instanceof FormData) return formOut(body, mask)
  if (body instanceof ArrayBuffer) return bytesOut(body, new Uint8Array(body), mask)
  if (!ArrayBuffer.isView(body)) return body
  return bytesOut(body, new Uint8Array(body.buffer, body.byteOffset, body.byteLength), mask)
}

/** The fields of a link or a form, each as it was where nothing changes. */
export function fieldsOut(fields: string, mask: Mask): string {
  return fields
    .split('&')
    .map((field) => {
      const query = new URLSearchParams(field)
      const real = queryOut(query, mask)
      return real === query ? field : String(real).replaceAll('+', '%20')
    })
    .join('&')
}

/** Value by value: a real one may hold what has a meaning between them, as "&" and "+" have. */
function queryOut(query: URLSearchParams, mask: Mask): URLSearchParams {
  const real = new URLSearchParams(
    [...query].map((field) => field.map((text) => mask.unswapText(text))),
  )
  return String(real) === String(query) ? query : real
}

function formOut(form: FormData, mask: Mask): FormData {
  const real = new FormData()
  for (const [name, value] of form) {
    if (typeof value === 'string') real.append(mask.unswapText(name), mask.unswapText(value))
    else real.append(mask.unswapText(name), value, value.name)
  }
  return real
}

function bytesOut(body: Body, bytes: Uint8Array, mask: Mask): Body {
  const words = wordsOf(bytes, '')
  const real = words && mask.unswapWords(words)
  return real === words || !real ? body : new TextEncoder().encode(real)
}
