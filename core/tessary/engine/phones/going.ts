/** A file of a chat message that is written here. */
export interface GoingFile {
  name: string
  /** A media type. */
  type: string
  bytes: Uint8Array
}

/** A file as it goes: photos are made smaller first. */
export async function goingOf(
  _name: string,
  _type: string,
  _bytes: Uint8Array,
): Promise<GoingFile> {
  throw new Error('not here yet')
}

/** The same for files that the window names by their absolute paths. */
export async function goingFromPaths(_paths: unknown): Promise<GoingFile[]> {
  throw new Error('not here yet')
}
