import type { EngineOptions } from '#packages/engine'
import { noApple, noOllama } from '#packages/models'

/** No model of this computer takes part: another one hasn’t the same. */
export const NO_LOCAL_MODELS: Pick<EngineOptions, 'apple' | 'ollama' | 'probe'> = {
  apple: noApple,
  ollama: {
    ...noOllama,
    async pull() {
      throw new Error('Ollama isn’t looked for under a flow')
    },
  },
  probe: { which: () => undefined, exists: () => false, list: () => [] },
}
