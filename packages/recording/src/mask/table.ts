import { gunzipSync, gzipSync } from 'node:zlib'
import type { Keychain } from '#packages/store/light.ts'
import type { MaskTable } from '../types/index.ts'
import { Mask } from './mask.ts'

/** The mask’s name in the keychain. */
const MASK_ITEM = 'tessary.demo.mask'

const FORM = 'gz1.'

/** The mask that this computer’s keychain holds; undefined when it holds none. */
export async function readMask(keychain: Pick<Keychain, 'get'>): Promise<Mask | undefined> {
  const item = await keychain.get(MASK_ITEM)
  return item === null ? undefined : new Mask(openTable(item))
}

/** The table as the keychain keeps it. */
export function sealTable(table: MaskTable): string {
  return FORM + gzipSync(JSON.stringify(table)).toString('base64')
}

/** Throws for a text of another form. */
export function openTable(text: string): MaskTable {
  if (!text.startsWith(FORM)) {
    throw new Error('The mask in the Keychain isn’t one this version reads')
  }
  const json = gunzipSync(Buffer.from(text.slice(FORM.length), 'base64')).toString()
  const table: MaskTable | null = JSON.parse(json)
  if (!Array.isArray(table?.rows)) throw new Error('The mask in the Keychain has no rows')
  return table
}
