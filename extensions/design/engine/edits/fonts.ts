import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'

/** A file that was dropped, or one on disk. */
export type GivenFile = { name: string } & ({ bytes: Uint8Array } | { path: string })

export function addYourFonts(_project: DesignProject, _files: GivenFile[]): VersionRow {
  throw new Error('not here yet')
}

export function addShippedFont(_project: DesignProject, _family: string): VersionRow {
  throw new Error('not here yet')
}

export async function addGoogleFont(_project: DesignProject, _family: string): Promise<VersionRow> {
  throw new Error('not here yet')
}

/** Takes a family out; the type that used it falls back to the system’s font. */
export function removeFont(_project: DesignProject, _family: string): VersionRow {
  throw new Error('not here yet')
}
