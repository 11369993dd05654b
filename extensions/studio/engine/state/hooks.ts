import type { MakingHooks } from '../types/state.ts'

/**
 * What the Library asks of making. Making fills in its own as it loads: `Object.assign(hooks, { … })`
 * in `engine/index.ts`. Until then there is no model, no result and nothing to show of either.
 */
export const hooks: MakingHooks = {
  entryOf: () => undefined,
  clipPlan: () => undefined,
  clipFilter: () => undefined,
  fitVideo: () => undefined,
  prepareInputs: async () => [],
  getInput: () => undefined,
  getOutput: () => undefined,
  getRequest: () => undefined,
  outputThumb: () => undefined,
  outputThings: () => [],
  figures: () => ({}),
  routes() {},
  start: async () => {},
}
