import { randomBytes, type ScryptOptions, scrypt } from 'node:crypto'
import { promisify } from 'node:util'
import { xchacha20poly1305 } from '@noble/ciphers/chacha.js'
import { isRecord } from '../is-record.ts'
import { parseJson } from '../parse-json.ts'
import { fromBase64, listBytes, toBase64, utf8 } from './encodings.ts'
import { isHandle } from './handles.ts'
import { KEY_BYTES } from './raw-keys.ts'
import { fromJsonBytes, jsonBytes, NONCE } from './sealing.ts'

const KEY_FILE_MARK = 'the-tessary-key-file'

export const KEY_FILE_COST = { N: 2 ** 15, r: 8, p: 3 } as const
/** It takes 32 MiB, which is just above what Node allows by itself. */
const KEY_FILE_MEMORY = 64 * 1024 * 1024
const SALT = 16

export type KeyFileKind = 'recovery' | 'phone'

/** A secret that is sealed with a passcode the person types. */
export interface KeyFile {
  the: typeof KEY_FILE_MARK
  v: 1
  kind: KeyFileKind
  handle: string
  /** In milliseconds. */
  made: number
  salt: string
  nonce: string
  sealed: string
}

export interface SealKeyFile {
  kind: KeyFileKind
  handle: string
  /** Any JSON value. */
  plain: unknown
  passcode: string
  made: number
}

export async function sealKeyFile(options: SealKeyFile): Promise<KeyFile> {
  const { kind, handle, plain, passcode, made } = options
  if (!isHandle(handle)) throw new Error('a key file is for a handle')
  if (!passcode) throw new Error('a key file needs a passcode')
  const salt = randomBytes(SALT)
  const nonce = randomBytes(NONCE)
  const cipher = xchacha20poly1305(await keyOf(passcode, salt), nonce, bound(kind, handle))
  return {
    the: KEY_FILE_MARK,
    v: 1,
    kind,
    handle,
    made,
    salt: toBase64(salt),
    nonce: toBase64(nonce),
    sealed: toBase64(cipher.encrypt(jsonBytes(plain))),
  }
}

/** Undefined for a text that is no key file. */
export function readKeyFile(text: string): KeyFile | undefined {
  const file = parseJson(text)
  if (!isRecord(file) || file.the !== KEY_FILE_MARK || file.v !== 1) return undefined
  const { kind, handle, made, salt, nonce, sealed } = file
  const isWhole =
    (kind === 'recovery' || kind === 'phone') &&
    isHandle(handle) &&
    Number.isSafeInteger(made) &&
    [salt, nonce, sealed].every((part) => typeof part === 'string')
  return isWhole ? (file as unknown as KeyFile) : undefined
}

export type OpenedKeyFile = { ok: true; plain: unknown } | { ok: false; why: 'passcode' }

/** A wrong passcode and a damaged file can’t be told apart. */
export async function openKeyFile(file: KeyFile, passcode: string): Promise<OpenedKeyFile> {
  try {
    const key = await keyOf(passcode, fromBase64(file.salt))
    const cipher = xchacha20poly1305(key, fromBase64(file.nonce), bound(file.kind, file.handle))
    return { ok: true, plain: fromJsonBytes(cipher.decrypt(fromBase64(file.sealed))) }
  } catch {
    return { ok: false, why: 'passcode' }
  }
}

export function keyFileName(kind: KeyFileKind, handle: string): string {
  const what = kind === 'recovery' ? 'The Tessary recovery file' : 'The Tessary key'
  return `${what}, @${handle}.json`
}

const derive: (
  passcode: Uint8Array,
  salt: Uint8Array,
  length: number,
  options: ScryptOptions,
) => Promise<Buffer> = promisify(scrypt)

/** The same accent may be typed in two ways, which NFKC makes one. */
function keyOf(passcode: string, salt: Uint8Array): Promise<Buffer> {
  const options = { ...KEY_FILE_COST, maxmem: KEY_FILE_MEMORY }
  return derive(utf8(passcode.normalize('NFKC')), salt, KEY_BYTES, options)
}

/** A file whose kind or handle was changed doesn’t open. */
function bound(kind: KeyFileKind, handle: string): Uint8Array {
  return listBytes([KEY_FILE_MARK, 1, kind, handle])
}
