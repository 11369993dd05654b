import { isLocal } from '#packages/models'
import { lab } from '../state/lab.ts'

/** A model that a program named: what to ask it by, and its name for people. */
export function namedModel(model: string): { ask: string; name: string } {
  const entry = lab().e.models.library.resolve(model)
  if (entry) return { ask: model, name: entry.name }
  // One that Ollama has, and nobody added in Models.
  return { ask: isLocal(model) ? `@${model}` : model, name: model }
}
