import type { Manifest } from '#packages/extension-sdk/src/types.ts'

/** The folders at its top in which an extension keeps its own data: no code of it lies there. */
export function ownTops(manifest: Manifest | undefined): string[] {
  const own = manifest?.storage?.own
  if (!Array.isArray(own)) return []
  return own.flatMap((folder) => (typeof folder === 'string' ? folder.split('/').slice(0, 1) : []))
}
