import type { AssetRecord, ModelLights } from '../types/folder.ts'

export interface LiveModel {
  /** The file that the 3D app keeps for it. */
  glb: string
  /** Its still picture. */
  still?: string
  name: string
  about?: string
  thing: string
  lights?: ModelLights
}

/** Puts a 3D model into the design as a link, so that the design follows it. */
export function linkModel(_dir: string, _model: LiveModel): AssetRecord {
  throw new Error('not here yet')
}

/** Turns the plain copies that a version brought back into links again. */
export function relinkModels(_dir: string): void {
  throw new Error('not here yet')
}

/** The design’s models by file name. */
export function modelsOf(_dir: string): Map<string, AssetRecord> {
  throw new Error('not here yet')
}

/** A short text that changes whenever the model’s file does. */
export function stamp(_dir: string, _file: string): string {
  throw new Error('not here yet')
}
