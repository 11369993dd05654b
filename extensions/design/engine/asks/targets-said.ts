import { asTarget, type TargetId } from '#packages/parts/src/design/devices.ts'

/** The targets that a call names, each once. */
export function targetsSaid(words: readonly string[] = [], word?: string): TargetId[] {
  return [...new Set([...words, word].flatMap((said) => asTarget(said) ?? []))]
}
