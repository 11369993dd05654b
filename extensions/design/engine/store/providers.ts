import { chatFnOf } from '#packages/agent'
import type { Engine } from '#packages/engine'
import type { DesignProviders } from '../types/store.ts'

const ROLE = { app: 'design', role: 'pages' }

/** A whole screen comes as one answer. */
const MOST_TOKENS = 32_000

/** The models that Design draws with, from the person’s own library. */
export function providersOf({ llm, models }: Pick<Engine, 'llm' | 'models'>): DesignProviders {
  return {
    draw: (run) =>
      chatFnOf((request) => llm.chat({ ...request, for: ROLE, ...(run ? { run } : {}) }), {
        sees: (id) => models.library.resolve(id)?.takes.includes('pictures') ?? false,
        maxTokens: MOST_TOKENS,
      }),
    modelOf(id) {
      const model = models.library.resolve(id)
      return model && { name: model.name, logo: model.logo }
    },
  }
}
