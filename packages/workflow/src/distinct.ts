/** Each text once, in the order first seen. */
export function distinct(texts: readonly string[]): string[] {
  return [...new Set(texts)]
}
