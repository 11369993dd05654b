import { notBuilt } from '../not-built.ts'
import type { CardRows, FileView } from '../types/views.ts'

/** A file of an experiment’s place or record. Throws 400 for a path that leads elsewhere, and 404. */
export async function fileView(experiment: string, path: string): Promise<FileView> {
  return notBuilt('a file of an experiment', experiment, path)
}

/** The rows of the dataset’s card `n`. Throws 404. */
export async function cardRows(experiment: string, n: number, most = 5_000): Promise<CardRows> {
  return notBuilt('the rows of a card', experiment, n, most)
}
