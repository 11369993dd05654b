import { DIFFS } from './diffs.tsx'
import { PROGRAMS } from './programs.tsx'
import { SMALL_PARTS } from './small-parts.tsx'

/** Every part in its states, for the kit’s page. */
export const PARTS = { ...SMALL_PARTS, ...DIFFS, ...PROGRAMS }
