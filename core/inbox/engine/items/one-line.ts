/** White space made one blank. What isn’t text counts as empty: automations write these. */
export function oneLine(value: unknown): string {
  return typeof value === 'string' ? value.replace(/\s+/g, ' ').trim() : ''
}
