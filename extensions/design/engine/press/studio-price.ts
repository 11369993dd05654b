import { design } from '../store/design.ts'

/** What Studio takes for one picture, in US dollars; null when nobody can tell. */
export async function studioPrice(prompt: string, more: object = {}): Promise<number | null> {
  const input = { mode: 'text-to-image', prompt, count: 1, ...more }
  try {
    const studio = design().e.registry.get('studio.image')
    return (await studio?.estimate?.(input, {} as never)) ?? null
  } catch {
    return null
  }
}
