import { existsSync } from 'node:fs'
import { missing } from '#packages/contracts'
import { fileOf } from '../library/file-of.ts'
import type { LibraryItem } from '../types/item.ts'

/** Reads an item’s file. Where that is gone it says so, whatever the program failed with. */
export async function fromFile<Answer>(
  item: LibraryItem,
  read: (file: string) => Promise<Answer>,
): Promise<Answer> {
  const file = fileOf(item)
  try {
    return await read(file)
  } catch (error) {
    throw existsSync(file) ? error : missing('Its file is missing.')
  }
}
