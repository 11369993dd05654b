import { entryOf } from './registry.ts'

/** What people call a model; its id when Studio doesn’t know it any more. */
export function modelName({ model }: { model: string }): string {
  return entryOf(model)?.name ?? model
}
