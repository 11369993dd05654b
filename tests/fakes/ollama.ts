import type { Ollama, OllamaModel } from '#packages/models'

/** A pull under way, as the test lets it go on. */
interface FakePull {
  tell(percent: number): void
  /** With an error it fails. */
  end(error?: string): void
}

/** Ollama’s program, given to an engine as its `ollama`: what it has, and the pulls it was asked for. */
export function ollama(...names: string[]) {
  const has = new Set(names)
  const pulls: FakePull[] = []
  const list = async () =>
    [...has].map((name): OllamaModel => {
      return { name, id: name, bytes: 4e8, size: '400 MB', modified: 'now', fits: true }
    })
  const program: Ollama = {
    base: 'http://127.0.0.1:9/v1',
    installed: async () => true,
    list,
    has: async (name) => (await list()).find((one) => one.name === name),
    remove: async (name) => void has.delete(name),
    pull(_, { signal, onProgress } = {}) {
      const { promise, resolve, reject } = Promise.withResolvers<void>()
      signal?.addEventListener('abort', () => reject(new Error('stopped')))
      pulls.push({
        tell(percent) {
          onProgress?.({ percent, done: `${percent} MB`, total: '100 MB', line: `${percent}%` })
        },
        end: (error) => (error ? reject(new Error(error)) : resolve()),
      })
      return promise
    },
  }
  return { program, has, pulls }
}
