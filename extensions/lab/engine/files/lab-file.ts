import { notBuilt } from '../not-built.ts'
import type { LabFile } from '../types/files.ts'

/** A file of Documents or a tool’s untitled one, by its path in the Lab. It needn’t be there. */
export function labFile(path: string): LabFile {
  return notBuilt('a file of the Lab', path)
}
