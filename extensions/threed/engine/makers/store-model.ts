import { notBuilt } from '../not-built.ts'

/** Lends Runware a model’s shape, as a PLY; gives Runware’s id of it. */
export async function storeModel(
  key: string,
  ply: Uint8Array,
  signal: AbortSignal,
): Promise<string> {
  return notBuilt('storeModel', key, ply, signal)
}

/** Takes the shape back, also after a stop. Never fails. */
export async function unstoreModel(key: string, stored: string): Promise<void> {
  notBuilt('unstoreModel', key, stored)
}
