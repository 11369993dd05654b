import { notBuilt } from '../state/not-built.ts'

/** Brings items back from the Trash; answers those that came. */
export async function restore(items: string[]): Promise<string[]> {
  return notBuilt('restore', items)
}
