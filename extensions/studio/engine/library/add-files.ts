import { notBuilt } from '../state/not-built.ts'
import type { AddOptions, FileToAdd, LibraryItem } from '../types/item.ts'

/**
 * Takes files into the Library: one in the work folder where it lies, others as copies. The first
 * that can’t be taken ends it; those before it stay.
 */
export async function addFiles(
  files: FileToAdd[],
  options: AddOptions = {},
): Promise<LibraryItem[]> {
  return notBuilt('addFiles', files, options)
}
