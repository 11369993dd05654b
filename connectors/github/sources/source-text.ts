/** What a space keeps of something on GitHub. */
export interface SourceRead {
  title: string
  /** Paragraphs with a blank line between them. */
  text: string
  /** Its page. */
  link?: string
  private?: boolean
}

/** The paragraphs that have something to say. */
export function paragraphs(texts: (string | undefined)[]): string {
  return texts.filter(Boolean).join('\n\n')
}

/** A list under its heading; undefined when it is empty. */
export function section(heading: string, lines: string[], between = '\n'): string | undefined {
  return lines.length ? `${heading}\n${lines.join(between)}` : undefined
}
