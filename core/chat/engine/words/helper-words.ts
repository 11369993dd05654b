const HELPER_WORDS: Record<string, string> = {
  ready: 'is ready',
  signed_out: 'is signed out',
  not_installed: 'isn’t installed',
}

/** A coding helper’s state, after its name. */
export function helperWords(state: string): string {
  return HELPER_WORDS[state] ?? 'isn’t ready'
}
