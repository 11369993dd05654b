import { notBuilt } from '../../not-built.ts'
import type { System } from '../../types/catalogue.ts'
import type { ProgramRow } from '../../types/play-settings.ts'

/** The programs for the Terminal, with how each is or comes on this computer. */
export async function programRows(
  options: { system?: System; again?: boolean } = {},
): Promise<ProgramRow[]> {
  return notBuilt('the programs of this computer', options)
}
