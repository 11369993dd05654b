import { notBuilt } from '../state/not-built.ts'

/** The door’s path of the picture of a download’s or post’s key: "/downloads/picture/<id>". */
export function pictureOf(key: string): string {
  return notBuilt('pictureOf', key)
}

/** Tells where the picture at a `pictureOf` is to be had, best first. It is fetched when it is shown. */
export function namePicture(path: string, urls: string[]) {
  return notBuilt('namePicture', path, urls)
}

/** A JPEG, from the cache or fetched now. */
export async function sitePicture(id: string): Promise<Uint8Array | undefined> {
  return notBuilt('sitePicture', id)
}
