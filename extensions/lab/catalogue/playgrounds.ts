import type { PlaygroundSettings } from '../engine/types/catalogue.ts'

/** How each tool’s program is spoken to on its card, by the tool’s id; "terminal" among them. */
export const PLAYGROUNDS: Record<string, PlaygroundSettings> = {}
