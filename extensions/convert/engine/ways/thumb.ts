import { notBuilt } from '../state/not-built.ts'

/** A small PNG of a picture or video, from the cache or made now. Never rejects. */
export async function thumbOf(path: string): Promise<Uint8Array | undefined> {
  return notBuilt('thumbOf', path)
}
