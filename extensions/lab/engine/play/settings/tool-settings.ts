import { notBuilt } from '../../not-built.ts'
import type { PlaygroundSettings } from '../../types/catalogue.ts'

/** The catalogue’s settings with the person’s own over them. A one-off’s key has some too. */
export function toolSettings(tool: string): PlaygroundSettings & { where: string } {
  return notBuilt('a tool’s settings', tool)
}

/** The full path of Documents or a folder in it; undefined for any other. */
export function placeOf(where: string): string | undefined {
  return notBuilt('a place in Documents', where)
}

/** The web link that a tool’s Execute sends its file to. */
export function endpointOf(tool: string): string | undefined {
  return notBuilt('a tool’s endpoint', tool)
}
