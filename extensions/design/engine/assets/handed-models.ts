import type { AssetRecord } from '../types/folder.ts'

/** The models that a screen or component names. */
export function modelsUsed(_dir: string): AssetRecord[] {
  throw new Error('not here yet')
}

/** Copies the used models into the folder `at`, with the React component that draws them. */
export function handModels(_dir: string, _at: string): AssetRecord[] {
  throw new Error('not here yet')
}

/** What a build is told of them; `rel` is the folder they were copied to, from the design’s. */
export function modelsLines(_dir: string, _rel: string): string[] {
  throw new Error('not here yet')
}
