import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import type { AuthenticationCreds, SignalDataTypeMap } from 'baileys'
import { TessaryError } from '#packages/contracts'
import type { WhatsappSession } from '../types.ts'
import { privateFolder } from './private-folder.ts'

export const CREDENTIALS = 'creds.json'

const CIPHER = 'aes-256-gcm'
/** The first byte of a sealed file. JSON can’t begin with it. */
const SEALED = 1
const IV_LENGTH = 12
const TAG_LENGTH = 16

type Library = Pick<typeof import('baileys'), 'BufferJSON' | 'initAuthCreds' | 'proto'>

/**
 * The linked device’s credentials and keys, in the files that the library’s own store keeps. With a
 * key each is sealed when it is written; one that lies there in the clear still opens.
 */
export function sessionIn(library: Library, path: string, key?: Uint8Array): WhatsappSession {
  const { BufferJSON, initAuthCreds, proto } = library
  const folder = privateFolder(path)

  function parsed(bytes: Buffer): unknown {
    return JSON.parse(opened(bytes, key).toString(), BufferJSON.reviver)
  }

  function write(name: string, value: unknown, options?: { flush: boolean }) {
    const text = JSON.stringify(value, BufferJSON.replacer)
    folder.write(name, key ? sealed(text, key) : text, options)
  }

  function readKey(type: string, id: string) {
    const bytes = folder.read(fileOf(type, id))
    if (!bytes) return null
    try {
      const value = parsed(bytes)
      if (type !== 'app-state-sync-key') return value
      return proto.Message.AppStateSyncKeyData.fromObject(value as object)
    } catch {
      // The library agrees with the other side on a new key.
      return null
    }
  }

  const credentials = folder.read(CREDENTIALS)
  const creds = credentials ? (parsed(credentials) as AuthenticationCreds) : initAuthCreds()
  return {
    state: {
      creds,
      keys: {
        async get(type: keyof SignalDataTypeMap, ids: string[]) {
          return Object.fromEntries(ids.map((id) => [id, readKey(type, id)]))
        },
        async set(changes: Record<string, Record<string, unknown>>) {
          for (const [type, values] of Object.entries(changes)) {
            for (const [id, value] of Object.entries(values)) {
              if (value) write(fileOf(type, id), value)
              else folder.remove(fileOf(type, id))
            }
          }
        },
      },
    },
    // Without them the phone has to be linked again.
    save: async () => write(CREDENTIALS, creds, { flush: true }),
  }
}

function fileOf(type: string, id: string) {
  return `${type}-${id}.json`.replaceAll('/', '__').replaceAll(':', '-')
}

function sealed(text: string, key: Uint8Array) {
  const iv = randomBytes(IV_LENGTH)
  const cipher = createCipheriv(CIPHER, key, iv)
  const data = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
  return Buffer.concat([Buffer.of(SEALED), iv, cipher.getAuthTag(), data])
}

function opened(bytes: Buffer, key: Uint8Array | undefined) {
  if (bytes[0] !== SEALED) return bytes
  try {
    const [ivEnd, tagEnd] = [1 + IV_LENGTH, 1 + IV_LENGTH + TAG_LENGTH]
    const cipher = createDecipheriv(CIPHER, key ?? '', bytes.subarray(1, ivEnd), {
      authTagLength: TAG_LENGTH,
    }).setAuthTag(bytes.subarray(ivEnd, tagEnd))
    return Buffer.concat([cipher.update(bytes.subarray(tagEnd)), cipher.final()])
  } catch {
    throw new TessaryError(
      'WhatsApp’s session can’t be opened: this device doesn’t have its key.',
      {
        fix: 'Disconnect WhatsApp, then connect it again.',
        status: 403,
      },
    )
  }
}
