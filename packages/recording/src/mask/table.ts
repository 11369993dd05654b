import type { Keychain } from '#packages/store/light.ts'
import { notBuilt } from '../not-built.ts'
import type { Mask, MaskTable } from '../types/index.ts'

/** The mask that this computer’s keychain holds; undefined when it holds none. */
export async function readMask(keychain: Pick<Keychain, 'get'>): Promise<Mask | undefined> {
  return notBuilt('readMask', keychain)
}

/** The table as the keychain keeps it. */
export function sealTable(table: MaskTable): string {
  return notBuilt('sealTable', table)
}

/** Throws for a text of another form. */
export function openTable(text: string): MaskTable {
  return notBuilt('openTable', text)
}
