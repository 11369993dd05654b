import { notBuilt } from '../not-built.ts'

/**
 * Makes the folder, or empties one that holds an older flow. Throws, and touches nothing, when
 * anything else lies in it.
 */
export function emptyFolder(dir: string): void {
  notBuilt('emptyFolder', dir)
}
