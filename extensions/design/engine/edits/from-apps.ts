import type { AssetRecord } from '../types/folder.ts'
import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'

/** The file of an item in the Library, when it has one. */
export async function libraryFile(
  _item: string,
): Promise<{ path: string; title: string; kind: string } | undefined> {
  throw new Error('not here yet')
}

export async function addFromLibrary(
  _project: DesignProject,
  _item: string,
  _about?: string,
): Promise<VersionRow> {
  throw new Error('not here yet')
}

/** Puts a model of the 3D app in, live. `v` is absent when nothing changed. */
export async function addModel(
  _project: DesignProject,
  _thing: string,
): Promise<{ v?: VersionRow; asset: AssetRecord }> {
  throw new Error('not here yet')
}
