import { notBuilt } from '../not-built.ts'
import type { ExtensionPage } from '../types/store.ts'

/** What an extension is for and may reach; undefined for an unknown one and the person’s own. */
export async function page(id: string): Promise<ExtensionPage | undefined> {
  return notBuilt('page', id)
}
