import { notBuilt } from '../not-built.ts'

/**
 * The path, where a recorded file may be put back: below one of these folders, and through no link.
 * Recordings are handed round, so the path is somebody else’s word. Undefined for any other.
 */
export function safePlace(path: string, folders: string[]): string | undefined {
  return notBuilt('safePlace', path, folders)
}
