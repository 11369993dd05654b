import { notBuilt } from '../state/not-built.ts'
import type { FunctionCard, KeptSpec, ModelCard } from '../types/shelf.ts'

/** Why a kept function can’t be called so. */
export function keptNameProblem(name: string): string | undefined {
  return notBuilt('keptNameProblem', name)
}

/** The function of a model trained here; undefined when it has none. */
export function runnerSpec(card: ModelCard): KeptSpec | undefined {
  return notBuilt('runnerSpec', card)
}

export function stepSpec(card: FunctionCard): KeptSpec {
  return notBuilt('stepSpec', card)
}

/** Makes it a function that everybody can call. Throws 409 when another than a kept one is called so. */
export function register(spec: KeptSpec) {
  return notBuilt('register', spec)
}

/** Every model and step on the shelves that is a function; gives their names. */
export function registerKept(): string[] {
  return notBuilt('registerKept')
}

export function isKept(name: string): boolean {
  return notBuilt('isKept', name)
}
