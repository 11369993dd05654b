import { notBuilt } from '../../state/not-built.ts'

/** OpenRouter’s public lists of prices. They take no key and give up after 20 seconds. */
export async function modelEndpoints(
  model: string,
): Promise<{ endpoints?: unknown[]; description?: string }> {
  return notBuilt('price lists', model)
}

export async function videoModels(): Promise<unknown[]> {
  return notBuilt('price lists')
}

export async function imageEndpoints(model: string): Promise<unknown[]> {
  return notBuilt('price lists', model)
}
