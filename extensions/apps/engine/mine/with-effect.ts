/** The names of those functions that do one of these things at least. */
export function withEffect(
  functions: readonly { name: string; effect: readonly string[] }[],
  ...effects: string[]
): string[] {
  return functions
    .filter(({ effect }) => effects.some((one) => effect.includes(one)))
    .map(({ name }) => name)
}
