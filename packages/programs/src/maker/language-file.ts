import type { Files } from '#packages/store'

export const LANGUAGE = 'LANGUAGE.md'

/** Puts the language into a program’s folder while a maker agent works there; gives what removes it. */
export function languageFile(folder: Files, rules: string, reference: string): () => void {
  folder.writeBytes(LANGUAGE, `${rules}\n${languageText(reference)}\n`)
  return () => folder.remove(LANGUAGE)
}

function languageText(reference: string): string {
  return reference || '(The reference isn’t here yet.)'
}
