/** A section’s part under its own heading. */
export function part(title: string, ...bodies: string[]): string {
  return [`### ${title}`, ...bodies].join('\n\n')
}

export function block(kind: string, text: string): string {
  return `\`\`\`${kind}\n${text.trim()}\n\`\`\``
}

/** A file, whole, marked with its kind. */
export function fileBlock(path: string, text: string): string {
  return block(/\.(tsx|ts|css)$/.exec(path)?.[1] ?? 'json', text)
}

/** Within a line. */
export function inCode(text: string): string {
  return text.includes('`') ? `\`\` ${text} \`\`` : `\`${text}\``
}

export function listOf(lines: string[]): string {
  return lines.map((line) => `- ${line}`).join('\n')
}
