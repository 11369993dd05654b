import type { Caller, LabCard } from '#packages/contracts'
import { notBuilt } from '../state/not-built.ts'

/** Hands the models on the shelf to Models. A failure is logged. */
export function toModels() {
  return notBuilt('toModels')
}

/** Hands tables of the data shelf to the Library: those named, else all that are new. Gives the items’ ids. */
export async function toLibrary(names?: string[]): Promise<string[]> {
  return notBuilt('toLibrary', names)
}

/** The data behind items of the Library; undefined when one of them isn’t on the shelf. */
export async function shelfDataOf(ids: string[], caller: Caller): Promise<string[] | undefined> {
  return notBuilt('shelfDataOf', ids, caller)
}

/** A dataset’s card; undefined when it has no table. */
export async function shelfDataCard(name: string): Promise<LabCard | undefined> {
  return notBuilt('shelfDataCard', name)
}
