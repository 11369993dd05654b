import type { Thing } from '#packages/contracts'

/** Deletes what a thing of Design’s stands for, for good. */
export async function deleteThing(_thing: Pick<Thing, 'id' | 'kind'>): Promise<void> {
  throw new Error('not here yet')
}
