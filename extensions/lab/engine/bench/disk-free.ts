import { notBuilt } from '../state/not-built.ts'

/** The free bytes of the disk that holds the folder. */
export async function diskFree(folder: string): Promise<number> {
  return notBuilt('diskFree', folder)
}
