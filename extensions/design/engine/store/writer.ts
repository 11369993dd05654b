import { present } from '#packages/contracts'
import { design } from './design.ts'

/** A built-in model as the person knows it; by its id once the library has lost it. */
export function writerOf(id: string): { name: string; logo?: string } {
  const model = design().e.models.library.resolve(id)
  return present({ name: model?.name ?? id, logo: model?.logo })
}
