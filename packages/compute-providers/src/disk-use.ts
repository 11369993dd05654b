import { notBuilt } from './not-built.ts'

/** The bytes that files and folders take on the disk; what can’t be read counts as nothing. */
export async function diskUse(places: string[]): Promise<number> {
  return notBuilt('diskUse', places)
}
