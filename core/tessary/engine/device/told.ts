import { PEOPLE_EVENT } from '#packages/contracts'
import type { FeatureState } from '../types/feature-state.ts'

/** Logs a line in plain lower-case words. Nobody’s words, keys or links belong in one. */
export function log(n: FeatureState, line: string, detail?: unknown) {
  n.e.log(`tessary: ${line}`, detail)
}

/** Has the window read the view again. */
export function changed(n: FeatureState) {
  n.e.events.emit({ ...PEOPLE_EVENT })
}
