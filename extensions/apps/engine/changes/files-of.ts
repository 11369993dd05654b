import { notBuilt } from '../not-built.ts'

/** By path, the fingerprint of each file of an extension’s code; `own` are the folders of its data. */
export async function filesOf(folder: string, own: string[]): Promise<Record<string, string>> {
  return notBuilt('filesOf', folder, own)
}

/** One fingerprint for all that lies under `ui/`. */
export async function uiOf(folder: string): Promise<string> {
  return notBuilt('uiOf', folder)
}
