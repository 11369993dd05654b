import { ATTACH_BYTES, badInput, TessaryError } from '#packages/contracts'

export const TOO_BIG = 'That file is too big: 4 MB at most.'

/** The bytes of a base64 text, of at most so many. */
export function bytesOf(data: unknown, most: number): Buffer<ArrayBuffer> {
  if (typeof data !== 'string') throw notBase64()
  const text = data.replace(/\s+/g, '')
  if (!/^[A-Za-z0-9+/]*={0,2}$/.test(text) || text.length % 4 === 1) throw notBase64()
  // Two of them may be padding. What is surely too much isn’t even read.
  if (Math.floor((text.length * 3) / 4) > most + 2) throw tooManyBytes(most)
  const bytes = Buffer.from(text, 'base64')
  if (bytes.length > most) throw tooManyBytes(most)
  return bytes
}

function notBase64() {
  return badInput('An attachment comes as base64.')
}

function tooManyBytes(most: number) {
  const line = most === ATTACH_BYTES ? TOO_BIG : 'Send it in parts of 2 MB at most.'
  return new TessaryError(line, { status: 413 })
}
